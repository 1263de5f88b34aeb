import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TreeRail } from "@/chrome/tree-rail/tree-rail";
import { isWeb } from "@/device/platform";
import { formatBaseRefLabel } from "@/git/actions/describe-checkout";
import { useRefreshCheckout } from "@/git/actions/use-refresh-checkout";
import { useGitActions } from "@/git/actions/use-git-actions";
import { useCheckoutPrStatusQuery } from "@/host-runtime/checkout/use-checkout-pr-status";
import { usesCompactExplorerSidebar } from "@/panels/explorer-sidebar/explorer-sidebar";
import { selectPrHintFromStatus } from "@/replica/workspace/pull-request-hint";
import { useHostFeature } from "@/session/host-features";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { DiffDocument } from "../surface/diff-document";
import type { WorkingDiffMode } from "../surface/diff-document-mode";
import { useChangedFileActions } from "./actions/use-changed-file-actions";
import { useDiffTabNavigation } from "./actions/use-diff-tab-navigation";
import {
  buildForgeSetupMessage,
  computeChangesEmptyAction,
  computeCommittedDiffDescription,
  computeSelectedDiffStat,
  resolveFocusRequest,
  type ChangesFocusRequest,
} from "./changes-notices";
import { defaultChangesState, type ChangesState } from "./changes-state";
import { CommitsSection } from "./commits/commits-section";
import { DiffBodyContent } from "./diff-body-content";
import { useDiffPanelPreferences } from "./preferences/use-diff-panel-preferences";
import { ChangesHeader } from "./toolbar/changes-header";
import { buildChangesToolbarMode, type ChangesPresentation } from "./toolbar/changes-toolbar-mode";
import { ChangedFilesTree } from "./tree/changed-files-tree";
import { JUMP_TO_FILE_CLEARANCE, JumpToFile } from "./tree/jump-to-file";
import { usePublishWorkingDiffAttachment } from "./working-diff/use-publish-working-diff-attachment";
import { useWorkingDiff } from "./working-diff/use-working-diff";

type PathAction = ((path: string) => void) | undefined;

interface Props {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
  /** False: the host is asked for no more changes. */
  enabled?: boolean;
  presentation?: ChangesPresentation;
  /** A file that the owner asks to bring into view. */
  focusPath?: string | undefined;
  /** A greater one is a newer request. Those made here have the time. */
  focusRequestId?: number | undefined;
  onOpenFile?: PathAction;
  onOpenToSide?: PathAction;
  onAddToChat?: PathAction;
  /** Takes the files that are chosen in a tree without changes beside it. */
  onSelectDiffFile?: PathAction;
  state?: ChangesState;
  onStateChange?: (state: ChangesState) => void;
}

const defaultTreeWidth = 220;
/** Files and folders have menus of their own, and a press beside them should not open another kind. */
const withoutBrowserMenu = { onContextMenu: (event: { preventDefault: () => void }) => event.preventDefault() };
const ignore = () => {};

/** What has changed in a checkout: as a tree of files, as one long diff, or as both, with the branch's commits below. */
export function ChangesSurface({
  serverId,
  workspaceId,
  cwd,
  enabled = true,
  presentation = "combined",
  focusPath,
  focusRequestId = 0,
  onOpenFile,
  onOpenToSide,
  onAddToChat,
  onSelectDiffFile,
  state = defaultChangesState,
  onStateChange = ignore,
}: Props) {
  const { t } = useTranslation();
  const { preferences, updatePreferences, isCompact, canUseSplitLayout, displayPreferences, toggleLayout } =
    useDiffPanelPreferences();
  const { hideWhitespace, wrapLines, inlineDiff, layout } = preferences;
  const { pullRequestOpenLocation } = useAppSettings().settings;
  const [chosen, setChosen] = useState<ChangesFocusRequest | null>(null);
  const focus = resolveFocusRequest(chosen, focusPath ? { path: focusPath, revision: focusRequestId } : null);
  const diff = useWorkingDiff({
    serverId,
    workspaceId,
    cwd,
    ignoreWhitespace: hideWhitespace,
    layout: displayPreferences.layout,
    showsLines: presentation !== "tree",
    focus,
    enabled,
  });
  const { files, isGit, diffMode, isDiffLoading } = diff;
  usePublishWorkingDiffAttachment({ serverId, workspaceId, cwd, attachment: diff.reviewAttachment, enabled: true });
  const pullRequest = useCheckoutPrStatusQuery({ serverId, cwd, enabled: isGit });
  const hasForgeProviders = useHostFeature(serverId, "forgeProviders");
  const { gitActions, branchLabel } = useGitActions({ serverId, cwd });
  const navigation = useDiffTabNavigation({
    serverId,
    workspaceId,
    cwd,
    isMobile: isCompact,
    pullRequestOpenLocation,
  });
  const fileActions = {
    ...useChangedFileActions({ serverId, workspaceId, cwd, diffMode, files }),
    onOpenFile,
    onOpenToSide,
    onAddToChat,
  };
  const { isSupported: refreshSupported, ...refresh } = useRefreshCheckout({ serverId, cwd });

  function selectFile(path: string): void {
    if (presentation === "tree" && onSelectDiffFile) return onSelectDiffFile(path);
    setChosen((previous) => ({ path, revision: Math.max(Date.now(), (previous?.revision ?? 0) + 1) }));
  }

  const change = (changes: Partial<ChangesState>) => onStateChange({ ...state, ...changes });
  const { treeVisible, collapsedFilePaths, collapsedFolderPaths, commitsCollapsed, treeWidth } = state;
  const hasChanges = files.length > 0;
  const collapsed = new Set(collapsedFilePaths);
  const workspaceFileDragScope = workspaceId ? { serverId, workspaceId } : undefined;
  const mode: WorkingDiffMode = {
    kind: "working",
    ...fileActions,
    reviewActions: diff.reviewActions,
    focusPath: focus?.path,
    focusRequestId: focus?.revision,
    workspaceFileDragScope,
  };
  const toolbar = buildChangesToolbarMode({
    presentation,
    compact: isCompact,
    hasChanges,
    canUseSplitLayout,
    refreshSupported,
    ...refresh,
    layout,
    hideWhitespace,
    wrapLines,
    treeVisible,
    allFilesCollapsed: hasChanges && files.every(({ path }) => collapsed.has(path)),
    // Only the panes' explorer has both forms.
    inlineDiff: usesCompactExplorerSidebar({ isCompact })
      ? undefined
      : { value: inlineDiff, onToggle: () => void updatePreferences({ inlineDiff: !inlineDiff }) },
    onOpenDiff: navigation.openDiff,
    onCollapseAll: () => change({ collapsedFilePaths: files.map(({ path }) => path) }),
    onExpandAll: () => change({ collapsedFilePaths: [] }),
    onToggleLayout: toggleLayout,
    onToggleHideWhitespace: () => void updatePreferences({ hideWhitespace: !hideWhitespace }),
    onToggleWrapLines: () => void updatePreferences({ wrapLines: !wrapLines }),
    onToggleTree: () => change({ treeVisible: !treeVisible }),
  });

  const hint = selectPrHintFromStatus(pullRequest.status, pullRequest.forge);
  const setupMessage = buildForgeSetupMessage(
    { ...pullRequest, hasForgeProviders, remoteUrl: diff.status?.remoteUrl },
    t,
  );
  const requestError = pullRequest.githubFeaturesEnabled ? pullRequest.payloadError?.message : null;
  const hasJumpButton = isCompact && presentation === "combined" && hasChanges && !isDiffLoading;
  const filesTree = { files, actions: fileActions, workspaceFileDragScope, onSelectFile: selectFile };
  const tree = (
    <ChangedFilesTree
      {...filesTree}
      collapsedFolderPaths={collapsedFolderPaths}
      onCollapsedFolderPathsChange={(paths) => change({ collapsedFolderPaths: paths })}
    />
  );
  const body = (
    <DiffBodyContent
      diff={diff}
      emptyAction={computeChangesEmptyAction({ hideWhitespace, diffMode, status: diff.status })}
    >
      {presentation === "tree" ? (
        tree
      ) : (
        <DiffDocument
          files={files}
          contentInsetBottom={hasJumpButton ? JUMP_TO_FILE_CLEARANCE : 0}
          collapseState={{ paths: collapsedFilePaths, onChange: (paths) => change({ collapsedFilePaths: paths }) }}
          displayPreferences={displayPreferences}
          mode={mode}
          keptPlace={diff.place}
        />
      )}
    </DiffBodyContent>
  );

  return (
    <View style={styles.surface} {...(isWeb ? withoutBrowserMenu : {})}>
      {isGit && (
        <ChangesHeader
          compact={isCompact}
          sidebarSurface={presentation === "tree"}
          repository={{
            branchName: diff.currentBranchName,
            serverId,
            cwd,
            gitActions: isCompact ? gitActions : undefined,
            pullRequest: hint ? { ...hint, onOpen: navigation.openPullRequest } : undefined,
          }}
          comparison={{
            diffMode,
            committedDescription: computeCommittedDiffDescription(
              branchLabel,
              formatBaseRefLabel(diff.baseRef ?? null, t),
            ),
            // Of one that is too large, the host sends a part.
            selectedDiffStat: isDiffLoading || diff.diffTooLarge ? undefined : computeSelectedDiffStat(files),
            mode: toolbar,
            onSelectUncommitted: diff.selectUncommitted,
            onSelectBase: diff.selectBase,
          }}
        />
      )}
      {setupMessage && (
        <View testID="forge-setup-callout" style={styles.callout}>
          <Text selectable style={styles.calloutText}>
            {setupMessage}
          </Text>
        </View>
      )}
      {requestError && <Text style={styles.error}>{requestError}</Text>}
      <View style={styles.body}>
        {presentation === "combined" && treeVisible && !isCompact && hasChanges ? (
          <TreeRail
            testID="changes-tree-rail"
            width={treeWidth ?? defaultTreeWidth}
            onWidthChange={(width) => change({ treeWidth: width })}
          >
            {body}
            {tree}
          </TreeRail>
        ) : (
          body
        )}
        {hasJumpButton && <JumpToFile {...filesTree} />}
      </View>
      {presentation !== "diff" && !diff.notGit && (
        <CommitsSection
          serverId={serverId}
          cwd={cwd}
          onCommitPress={navigation.openCommit}
          collapsed={commitsCollapsed}
          onCollapsedChange={(isCollapsed) => change({ commitsCollapsed: isCollapsed })}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  surface: { flex: 1, minHeight: 0 },
  body: { flex: 1, minHeight: 0 },
  callout: {
    margin: spacing[2],
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.md,
  },
  calloutText: { color: colors.foregroundMuted, ...text.caption },
  error: { paddingHorizontal: spacing[3], paddingVertical: spacing[2], color: colors.statusDanger, ...text.caption },
}));
