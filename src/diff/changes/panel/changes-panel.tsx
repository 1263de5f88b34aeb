/*
 * Registers one component for two kinds of panel, the diff and the tree of changed files, and lets
 * the kind of target decide how it behaves. It gathers the directory, preferences and saved state
 * and hands them to the changes surface, which is loaded by a dynamic import. A file chosen in the
 * tree opens a diff target with that path and a request id taken from the clock, so that choosing
 * the same file again later is a new request.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usesCompactExplorerSidebar } from "@/panels/explorer-sidebar/explorer-sidebar";
import { usePaneContext } from "@/panels/panes/pane-context";
import { usePanelState } from "@/panels/panes/use-panel-state";
import { definePanel } from "@/panels/registry/panel-registry";
import { toFileTabPath } from "@/panels/workspace-files/explorer-paths";
import { useAddFileToChat } from "@/panels/workspace-files/use-add-file-to-chat";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { RenderProfile } from "@/rich-text/render-profile";
import { FileDiff } from "@/ui/icons";
import { latePage } from "@/ui/late-page";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { changesStateSchema, defaultChangesState } from "../changes-state";
import { useChangesPreferences } from "../preferences/use-changes-preferences";

/**
 * The import yields the whole module, so the one component needed is picked out of it.
 */
const ChangesSurface = latePage(async () => (await import("../changes-surface")).ChangesSurface);

/** The diff, at one of its files. */
const diffOf = (path: string) => ({ kind: "working_diff" as const, focusPath: path, focusRequestId: Date.now() });

/** The changes of a workspace: the tree of files in the explorer, or the diff itself. */
function ChangesPanel() {
  const { t } = useTranslation();
  const { serverId, workspaceId, tabId, target, openPreferredTarget, openTargetToSide } = usePaneContext();
  // Guards against a registration under another kind, and narrows the type for the reads of
  // `target` below.
  if (target.kind !== "working_diff" && target.kind !== "changes_tree")
    throw new Error("ChangesPanel requires working_diff or changes_tree target");
  // Decides the presentation below. A diff target is shown as "diff". A tree target is "tree", or
  // "combined" if either `inlineDiff` or `holdsDiff` is true, as the diff then has to appear in
  // the same view.
  const isTree = target.kind === "changes_tree";
  const cwd = useWorkspaceDirectory(serverId, workspaceId);
  // Passed on as `enabled`, so the surface knows whether its panel is the active one.
  const isActive = useRetainedPanelActive();
  // On phones and tablets the explorer is no pane, and shows the changes themselves.
  const holdsDiff = usesCompactExplorerSidebar({ isCompact: useIsCompactFormFactor() });
  const { inlineDiff } = useChangesPreferences().preferences;
  const [state, setState] = usePanelState(changesStateSchema, defaultChangesState);
  const { addFile, canAddToChat } = useAddFileToChat({ serverId, workspaceId });
  // Tells the pane where a request to open a file came from: the tree or the diff.
  const source = isTree ? "diffs" : "diffFiles";

  // Comes after the last hook, so the hooks keep their order when the directory turns up later.
  // Below this line `cwd` is not empty.
  if (!cwd) return <Text style={styles.message}>{t("panels.diff.directoryMissing")}</Text>;
  return (
    <View style={styles.panel} testID={isTree ? "changes-tree-panel" : "working-diff-panel"}>
      <RenderProfile id={`${isTree ? "ChangesTreePanel" : "WorkingDiffPanel"}:${tabId}`}>
        <ChangesSurface
          serverId={serverId}
          workspaceId={workspaceId}
          cwd={cwd}
          enabled={isActive}
          presentation={isTree ? (inlineDiff || holdsDiff ? "combined" : "tree") : "diff"}
          {...(target.kind === "working_diff" && {
            focusPath: target.focusPath,
            focusRequestId: target.focusRequestId,
          })}
          state={state}
          onStateChange={setState}
          onOpenFile={(path) => openPreferredTarget({ kind: "file", path: toFileTabPath(path) }, source)}
          onSelectDiffFile={isTree ? (path) => openPreferredTarget(diffOf(path), "diffs") : undefined}
          onOpenToSide={isTree && openTargetToSide ? (path) => openTargetToSide(diffOf(path)) : undefined}
          onAddToChat={canAddToChat ? (path) => void addFile(path) : undefined}
        />
      </RenderProfile>
    </View>
  );
}

/**
 * Both registrations use the same component, so a change to it affects both. They differ in kind
 * and label and share subtitle, tooltip and icon.
 */
export const workingDiffPanelRegistration = definePanel("working_diff", {
  component: ChangesPanel,
  presentation: {
    label: (t) => t("panels.diff.diffLabel"),
    subtitle: (t) => t("panels.diff.changesSubtitle"),
    tooltip: (t) => t("panels.diff.changesSubtitle"),
    icon: FileDiff,
  },
});

export const changesTreePanelRegistration = definePanel("changes_tree", {
  component: ChangesPanel,
  presentation: {
    label: (t) => t("panels.diff.changesLabel"),
    subtitle: (t) => t("panels.diff.changesSubtitle"),
    tooltip: (t) => t("panels.diff.changesSubtitle"),
    icon: FileDiff,
  },
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: { flex: 1, minHeight: 0 },
  message: { marginTop: "20%", padding: spacing[4], color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
