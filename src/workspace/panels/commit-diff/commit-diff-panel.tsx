import { useTranslation } from "react-i18next";
import { FlatList, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { DiffViewer } from "@/rich-text/diff/diff-viewer";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { GitCommitHorizontal } from "@/ui/icons";
import { useCommitDiffFiles } from "./use-commit-diff-files";

/** What one commit has changed. */
function CommitDiffPanel() {
  const { t } = useTranslation();
  const { serverId, workspaceId } = usePaneContext();
  const { sha } = usePaneTarget("commit_diff");
  const cwd = useWorkspaceDirectory(serverId, workspaceId);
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
      {message() ?? (
        <FlatList
          data={files}
          keyExtractor={({ path }) => path}
          renderItem={({ item }) => <CommitFile file={item} />}
          initialNumToRender={5}
        />
      )}
    </View>
  );
}

function CommitFile({ file: { path, oldPath, additions, deletions, hunks } }: { file: CheckoutDiffFile }) {
  return (
    <View style={styles.file}>
      <View style={styles.header}>
        <Text style={styles.path} numberOfLines={1}>
          {oldPath && oldPath !== path ? `${oldPath} → ${path}` : path}
        </Text>
        <DiffStat additions={additions} deletions={deletions} />
      </View>
      <DiffViewer diffLines={hunks.flatMap(({ lines }) => lines)} />
    </View>
  );
}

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
  panel: { flex: 1 },
  message: { marginTop: "20%", padding: spacing[4], color: colors.foregroundMuted, textAlign: "center", ...text.body },
  bad: { color: colors.statusDanger },
  file: { borderBottomWidth: 1, borderColor: colors.border },
  header: { flexDirection: "row", alignItems: "center", gap: spacing[2], padding: spacing[3] },
  path: { flex: 1, color: colors.foreground, ...text.bodyStrong },
}));
