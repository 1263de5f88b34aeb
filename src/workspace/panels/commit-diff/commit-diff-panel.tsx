import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useDiffPanelPreferences } from "@/diff/changes/preferences/use-diff-panel-preferences";
import { DiffLayoutToggle } from "@/diff/changes/toolbar/diff-layout-toggle";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { GitCommitHorizontal } from "@/ui/icons";
import { latePage } from "@/ui/late-page";
import {
  PaneContentToolbar,
  paneContentToolbarTrailingPadding,
  ToolbarControls,
} from "@/ui/pane-toolbar/pane-content-toolbar";
import { useCommitDiffFiles } from "./use-commit-diff-files";

const DiffDocument = latePage(async () => (await import("@/diff/surface/diff-document")).DiffDocument);

/** What one commit has changed. */
function CommitDiffPanel() {
  const { t } = useTranslation();
  const { serverId, workspaceId } = usePaneContext();
  const { sha } = usePaneTarget("commit_diff");
  const cwd = useWorkspaceDirectory(serverId, workspaceId);
  const { preferences, isCompact, canUseSplitLayout, displayPreferences, toggleLayout } = useDiffPanelPreferences();
  const { files, isLoading, error, capabilityMissing } = useCommitDiffFiles({ serverId, cwd, sha });
  const say = (text: string, name?: string, isBad = false) => (
    <Text style={[styles.message, isBad && styles.bad]} testID={name && `commit-diff-${name}`}>
      {text}
    </Text>
  );
  const message = () => {
    if (!cwd) return say(t("panels.diff.directoryMissing"));
    if (capabilityMissing) return say(t("panels.diff.capabilityMissing"), "capability-missing");
    if (error) return say(t("panels.diff.loadError"), "error", true);
    if (files.length > 0) return null;
    return isLoading ? say(t("workspace.tabs.loading"), "loading") : say(t("panels.diff.empty"), "empty");
  };
  return (
    <View style={styles.panel} testID="commit-diff-panel">
      {canUseSplitLayout && (
        <PaneContentToolbar testID="commit-diff-header" style={styles.toolbar}>
          <ToolbarControls testID="commit-diff-toolbar">
            <DiffLayoutToggle
              layout={preferences.layout}
              isMobile={isCompact}
              testID="commit-diff-toggle-layout"
              onToggle={toggleLayout}
            />
          </ToolbarControls>
        </PaneContentToolbar>
      )}
      <View style={styles.panel}>
        {message() ?? <DiffDocument files={files} displayPreferences={displayPreferences} mode={commitMode} />}
      </View>
    </View>
  );
}

const commitMode = { kind: "commit" } as const;

export const commitDiffPanelRegistration = definePanel("commit_diff", {
  component: CommitDiffPanel,
  useDescriptor({ sha }) {
    const { t } = useTranslation();
    return {
      label: sha.slice(0, 7),
      subtitle: t("panels.diff.commitSubtitle"),
      tooltip: sha,
      titleState: "ready",
      icon: GitCommitHorizontal,
      statusBucket: null,
    };
  },
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: { flex: 1, minHeight: 0 },
  message: { marginTop: "20%", padding: spacing[4], color: colors.foregroundMuted, textAlign: "center", ...text.body },
  bad: { color: colors.statusDanger },
  toolbar: { justifyContent: "flex-end", paddingRight: paneContentToolbarTrailingPadding(false, "glyph") },
}));
