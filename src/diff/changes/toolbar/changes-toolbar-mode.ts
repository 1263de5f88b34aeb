import type { DiffLayout } from "../../model/diff-look";

/**
 * "tree": the changed files alone, "diff": the changes alone, "combined": the changes with the tree beside them, and with a
 * button in its place where there is no room.
 */
export type ChangesPresentation = "tree" | "diff" | "combined";

interface Toggle {
  value: boolean;
  onToggle: () => void;
}

export interface ChangesRefreshControl {
  isRefreshing: boolean;
  onRefresh: () => void;
}

/** What is missing is not offered. */
export interface ChangesDiffDisplayOptions {
  collapse: { allFilesCollapsed: boolean; onCollapseAll: () => void; onExpandAll: () => void } | undefined;
  /** As it is stored, for a button that leads to the other. */
  layout: { value: DiffLayout; onToggle: () => void } | undefined;
  hideWhitespace: boolean;
  wrapLines: boolean;
  onToggleHideWhitespace: () => void;
  onToggleWrapLines: () => void;
}

/** What the toolbar offers, besides the choice of what to compare. */
export type ChangesToolbarMode = { refresh: ChangesRefreshControl | undefined } & (
  | { kind: "tree"; onOpenDiff: () => void; inlineDiff: Toggle | undefined }
  | { kind: "diff"; options: ChangesDiffDisplayOptions }
  | {
      kind: "combined";
      options: ChangesDiffDisplayOptions;
      treeToggle: { visible: boolean; onToggle: () => void } | undefined;
      inlineDiff: Toggle | undefined;
    }
);

interface Input extends ChangesRefreshControl, Omit<ChangesDiffDisplayOptions, "collapse" | "layout"> {
  presentation: ChangesPresentation;
  compact: boolean;
  hasChanges: boolean;
  canUseSplitLayout: boolean;
  refreshSupported: boolean;
  layout: DiffLayout;
  treeVisible: boolean;
  allFilesCollapsed: boolean;
  inlineDiff: Toggle | undefined;
  onOpenDiff: () => void;
  onCollapseAll: () => void;
  onExpandAll: () => void;
  onToggleLayout: () => void;
  onToggleTree: () => void;
}

export function buildChangesToolbarMode(input: Input): ChangesToolbarMode {
  const { presentation, compact, hasChanges, inlineDiff, isRefreshing, onRefresh } = input;
  const refresh = input.refreshSupported ? { isRefreshing, onRefresh } : undefined;
  if (presentation === "tree") return { kind: "tree", onOpenDiff: input.onOpenDiff, inlineDiff, refresh };
  const { allFilesCollapsed, onCollapseAll, onExpandAll } = input;
  const { hideWhitespace, wrapLines, onToggleHideWhitespace, onToggleWrapLines } = input;
  const options = {
    collapse: hasChanges ? { allFilesCollapsed, onCollapseAll, onExpandAll } : undefined,
    layout: input.canUseSplitLayout ? { value: input.layout, onToggle: input.onToggleLayout } : undefined,
    hideWhitespace,
    wrapLines,
    onToggleHideWhitespace,
    onToggleWrapLines,
  };
  if (presentation === "diff") return { kind: "diff", options, refresh };
  const treeToggle = !compact && hasChanges ? { visible: input.treeVisible, onToggle: input.onToggleTree } : undefined;
  return { kind: "combined", options, refresh, treeToggle, inlineDiff };
}
