/*
 * Builds the toolbars above the changes from two models, one for the repository and one for the
 * comparison. The kind of mode decides the shape: "diff" gives a single row with the actions,
 * other kinds get a repository row on top and the comparison menu beside the actions. Both rows go
 * through the same row component, which sets padding, background and the split into leading and
 * trailing parts. State and fetching of changes stay with the caller, whose callbacks are handed
 * down to the controls.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TreeRailToggle } from "@/chrome/tree-rail/tree-rail";
import type { GitActions } from "@/git/actions/git-action-model";
import { GitActionsSplitButton } from "@/git/actions/git-actions-split-button";
import { BranchSwitcher } from "@/git/branches/branch-switcher";
import { toolbarLabelTriggerStyle, ToolbarTriggerLabel } from "@/git/branches/toolbar-label-select-trigger";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import type { PrHint } from "@/replica/workspace/pull-request-hint";
import { PullRequestStateIcon } from "@/ui/badges/pull-request-state-icon";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { ExternalLink, RotateCw } from "@/ui/icons";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import {
  PaneContentToolbar,
  paneContentToolbarTrailingPadding,
  ToolbarControls,
} from "@/ui/pane-toolbar/pane-content-toolbar";
import { ChangesDiffToolbar, ChangesOptionsMenu } from "./changes-options";
import type { ChangesRefreshControl, ChangesToolbarMode } from "./changes-toolbar-mode";
import { DiffModeMenu } from "./diff-mode-menu";

export interface ChangesRepositoryModel {
  /** Null while no branch is checked out. */
  branchName: string | null;
  serverId: string;
  cwd: string;
  /** Given where no other toolbar has them. */
  gitActions: GitActions | undefined;
  /**
   * `onOpen` is what a press on the number does. The `url` from the hint serves the separate
   * button that leaves the app. Undefined hides both.
   */
  pullRequest: (PrHint & { onOpen: () => void }) | undefined;
}

export interface ChangesComparisonModel {
  diffMode: WorkingDiffComparison;
  committedDescription: string | undefined;
  /** Of all files; nothing while they load. */
  selectedDiffStat: { additions: number; deletions: number } | undefined;
  /**
   * Besides the kind, it carries what the action buttons need, such as the refresh control and the
   * options.
   */
  mode: ChangesToolbarMode;
  onSelectUncommitted: () => void;
  onSelectBase: () => void;
}

interface Props {
  compact: boolean;
  repository: ChangesRepositoryModel;
  comparison: ChangesComparisonModel;
  /** The view is a sidebar of its own. */
  sidebarSurface: boolean;
}

/** What stands above the changes: the branch, what it is compared with, and how that is shown. */
export function ChangesHeader({ compact, repository, comparison, sidebarSurface }: Props) {
  // `choice` is what remains for the comparison menu: the current mode, the description and the
  // two callbacks. A member added to the model would reach the menu as well unless it is taken out
  // here.
  const { mode, selectedDiffStat, ...choice } = comparison;
  const actions = <ChangesToolbarActions mode={mode} compact={compact} />;
  const row = { compact, sidebarSurface };
  // This row has no children, but its leading part still takes up the free width and keeps the
  // actions at the right edge.
  if (mode.kind === "diff") return <ChangesToolbarRow {...row} testID="changes-header" trailing={actions} />;
  return (
    <>
      <ChangesRepositoryToolbar {...row} {...repository} />
      <ChangesToolbarRow {...row} testID="changes-header" trailing={actions}>
        <DiffModeMenu {...choice} />
        {selectedDiffStat && <DiffStat {...selectedDiffStat} testID="changes-selected-diff-stat" />}
      </ChangesToolbarRow>
    </>
  );
}

interface RowProps {
  compact: boolean;
  sidebarSurface: boolean;
  testID: string;
  trailing: ReactNode;
  /** What stands last has a frame that can be seen. */
  endsFramed?: boolean;
  children?: ReactNode;
}

/**
 * The leading part may shrink to nothing (`minWidth: 0`) while the trailing part keeps its size,
 * so a long branch name gives way before the buttons do.
 */
function ChangesToolbarRow({ compact, sidebarSurface, testID, trailing, endsFramed = false, children }: RowProps) {
  // The right padding depends on what stands last, a framed control or a bare glyph, so
  // `endsFramed` has to match the end of `trailing`.
  const paddingRight = paneContentToolbarTrailingPadding(compact, endsFramed ? "framed" : "glyph");
  return (
    <PaneContentToolbar testID={testID} style={[styles.row, { paddingRight }, sidebarSurface && styles.sidebar]}>
      <View style={styles.leading}>{children}</View>
      <ToolbarControls style={styles.trailing}>{trailing}</ToolbarControls>
    </PaneContentToolbar>
  );
}

/**
 * `row` collects `compact` and `sidebarSurface`, so the repository's own members do not end up on
 * the toolbar row.
 */
function ChangesRepositoryToolbar({
  branchName,
  serverId,
  cwd,
  gitActions,
  pullRequest,
  ...row
}: ChangesRepositoryModel & Pick<RowProps, "compact" | "sidebarSurface">) {
  // The git actions stand last in the trailing part, hence their presence alone decides
  // `endsFramed`; moving them would break that link.
  return (
    <ChangesToolbarRow
      {...row}
      testID="changes-repository-header"
      endsFramed={gitActions !== undefined}
      trailing={
        <>
          {pullRequest && <ChangesPullRequestLink {...pullRequest} compact={row.compact} />}
          {gitActions && <GitActionsSplitButton gitActions={gitActions} menuOnly />}
        </>
      }
    >
      <BranchSwitcher
        currentBranchName={branchName}
        serverId={serverId}
        workspaceDirectory={cwd}
        isGitCheckout
        testID="changes-branch-switcher"
      />
    </ChangesToolbarRow>
  );
}

/**
 * Two controls for one pull request: the number calls `onOpen`, the icon beside it opens the
 * address externally.
 */
function ChangesPullRequestLink({
  url,
  number,
  state,
  forge,
  onOpen,
  compact,
}: PrHint & { onOpen: () => void; compact: boolean }) {
  const { t } = useTranslation();
  const openExternalUrl = useOpenExternalUrl();
  // The forge determines the prefix and the brand named on the external button. With a prefix of
  // "#" and number 12, the label reads "#12".
  const { numberPrefix, brandLabel } = getForgePresentation(forge);
  const title = t("panels.pullRequest.label");
  const name = `${numberPrefix}${number}`;
  return (
    <>
      <Tooltip delayDuration={300} enabledOnMobile={false}>
        <TooltipTrigger asChild>
          <Pressable
            role="button"
            aria-label={`${title} ${name}`}
            testID="changes-open-pull-request"
            hitSlop={8}
            onPress={onOpen}
            style={toolbarLabelTriggerStyle}
          >
            <PullRequestStateIcon state={state} size={14} />
            <ToolbarTriggerLabel isLit={false}>{name}</ToolbarTriggerLabel>
          </Pressable>
        </TooltipTrigger>
        <TooltipContent side="bottom">{title}</TooltipContent>
      </Tooltip>
      <IconButton
        size="small"
        compact={compact}
        icon={ExternalLink}
        label={t("workspace.git.pr.actions.openOn", { brand: brandLabel })}
        testID="changes-open-pull-request-external"
        onPress={() => openExternalUrl(url)}
      />
    </>
  );
}

/**
 * The tree toggle belongs to the combined mode and appears only if one is given. Refresh does not
 * depend on the kind. The last control does: a diff gets its own toolbar, other kinds get the
 * options menu.
 */
function ChangesToolbarActions({ mode, compact }: { mode: ChangesToolbarMode; compact: boolean }) {
  return (
    <>
      {mode.kind === "combined" && mode.treeToggle && (
        <TreeRailToggle {...mode.treeToggle} testID="changes-toggle-tree" />
      )}
      {mode.refresh && <ChangesRefreshButton {...mode.refresh} compact={compact} />}
      {mode.kind === "diff" ? (
        <ChangesDiffToolbar options={mode.options} compact={compact} />
      ) : (
        <ChangesOptionsMenu mode={mode} compact={compact} />
      )}
    </>
  );
}

/**
 * Defined outside the button so that it stays the same component between renders; created inline,
 * it would be mounted anew each time and its animation would start over.
 */
const Spinner = ({ color }: { color: string }) => <LoadingSpinner color={color} />;

/**
 * While a refresh runs, the button is disabled, which keeps a second press from starting another,
 * and both icon and label say so.
 */
function ChangesRefreshButton({ isRefreshing, onRefresh, compact }: ChangesRefreshControl & { compact: boolean }) {
  const { t } = useTranslation();
  return (
    <IconButton
      size="small"
      compact={compact}
      icon={isRefreshing ? Spinner : RotateCw}
      label={t(isRefreshing ? "workspace.git.diff.refreshing" : "workspace.git.diff.refresh")}
      disabled={isRefreshing}
      testID="changes-refresh"
      onPress={onRefresh}
    />
  );
}

/**
 * The sidebar style stands last in the row's list, so its background wins over an earlier one.
 */
const styles = StyleSheet.create(({ colors, spacing }) => ({
  row: { gap: spacing[2], paddingLeft: spacing[1.5] },
  sidebar: { backgroundColor: colors.surfaceSidebar },
  leading: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[1] },
  trailing: { flexShrink: 0, justifyContent: "flex-end" },
}));
