/*
 * Opens, moves, focuses, hides, closes and reorders within a layout, and hands back a new layout
 * while the one passed in stays as it was. An operation first checks that it applies, then has the
 * tree rebuilt, and ends in `createLayout`, which drops the parent links of tabs that are gone.
 * The ways to add a pane share `withNewPane`, which limits the depth and moves the focus.
 */
import { createNewWorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import {
  getFocusedPaneIdAfterTabClose,
  createGroupNode,
  createLayout,
  createPaneNode,
  detachTabFromTree,
  findNearestSiblingPaneId,
  placeBesidePane,
  removePaneFromTree,
  updatePaneInTree,
  type CreateNodeId,
  type SplitPosition,
} from "./layout-tree.ts";
import {
  collectAllPanes,
  findPaneById,
  getTreeDepth,
  isLastVisibleOrdinaryPane,
  type WorkspaceLayout,
  type WorkspaceLayoutNode,
} from "./layout.ts";

/** Deeper trees would have panes too small to use. */
const MAX_TREE_DEPTH = 5;

/** What is done to panes. Null means that it cannot be done, or that nothing would change. */

interface NewPane {
  paneId: string;
  layout: WorkspaceLayout;
}

/**
 * Measures the finished tree, so a group that collapsed on the way no longer counts. A lone pane
 * has depth 1, which allows four groups nested above a pane.
 */
function withNewPane(layout: WorkspaceLayout, root: WorkspaceLayoutNode, paneId: string): NewPane | null {
  if (getTreeDepth(root) > MAX_TREE_DEPTH) return null;
  return { paneId, layout: createLayout({ ...layout, root, focusedPaneId: paneId }) };
}

interface Split {
  layout: WorkspaceLayout;
  targetPaneId: string;
  position: SplitPosition;
  createNodeId: CreateNodeId;
}

/** Moves a tab into a new pane beside another. */
export function splitPaneInLayout({
  layout,
  targetPaneId,
  tabId,
  ...placing
}: Split & { tabId: string }): NewPane | null {
  // Without its target, `placeBesidePane` would give back the tree without the added pane, and the
  // detached tab would be lost.
  if (!findPaneById(layout.root, targetPaneId)) return null;
  // The target must survive losing its only tab, since the new pane is placed beside it; it gets a
  // new tab instead. Any other pane emptied this way goes.
  const { root, tab } = detachTabFromTree(layout.root, tabId, ({ id }) => id === targetPaneId);
  if (!tab) return null;
  const paneId = placing.createNodeId("pane");
  const added = createPaneNode({ id: paneId, tabs: [tab] });
  return withNewPane(layout, placeBesidePane(root, added, { paneId: targetPaneId, ...placing }), paneId);
}

export function splitPaneEmptyInLayout({ layout, targetPaneId, ...placing }: Split): NewPane | null {
  if (!findPaneById(layout.root, targetPaneId)) return null;
  const paneId = placing.createNodeId("pane");
  const added = createPaneNode({ id: paneId, tabs: [createNewWorkspaceTab()] });
  return withNewPane(layout, placeBesidePane(layout.root, added, { paneId: targetPaneId, ...placing }), paneId);
}

/** Gives everything there is a neighbour on its right. */
export function splitWorkspaceRootRightInLayout({
  layout,
  createNodeId,
}: Pick<Split, "layout" | "createNodeId">): NewPane | null {
  const paneId = createNodeId("pane");
  const added = createPaneNode({ id: paneId, tabs: [createNewWorkspaceTab()] });
  const id = createNodeId("group");
  const children = [layout.root, added];
  // The old root is wrapped whole, even if it is a horizontal group already, so the depth grows by
  // one and a tree of depth 5 is refused.
  return withNewPane(layout, createGroupNode({ id, direction: "horizontal", children, sizes: [0.7, 0.3] }), paneId);
}

interface PaneOf {
  layout: WorkspaceLayout;
  paneId: string;
}

export function focusPaneInLayout({ layout, paneId }: PaneOf): WorkspaceLayout | null {
  const pane = findPaneById(layout.root, paneId);
  // A hidden pane may still be the focused one, and then focusing it brings it back into sight.
  if (!pane || (layout.focusedPaneId === paneId && !pane.hidden)) return null;
  const root = updatePaneInTree(layout.root, paneId, () => ({ ...pane, hidden: false }));
  return createLayout({ ...layout, root, focusedPaneId: paneId });
}

export function setPaneHiddenInLayout({
  layout,
  paneId,
  hidden,
}: PaneOf & { hidden: boolean }): WorkspaceLayout | null {
  const pane = findPaneById(layout.root, paneId);
  if (!pane || Boolean(pane.hidden) === hidden) return null;
  // The pane is in sight at this point, so a count of one means it is the last. Refusing here also
  // ensures that a first visible pane exists for the focus below.
  if (hidden && collectAllPanes(layout.root).length === 1) return null;
  const root = updatePaneInTree(layout.root, paneId, () => ({ ...pane, hidden }));
  const losesFocus = hidden && layout.focusedPaneId === paneId;
  return createLayout({
    ...layout,
    root,
    focusedPaneId: losesFocus ? collectAllPanes(root)[0]!.id : layout.focusedPaneId,
  });
}

export function closePaneInLayout({
  layout,
  paneId,
  explorerSidebarPaneId,
}: PaneOf & { explorerSidebarPaneId: string | null }): WorkspaceLayout | null {
  if (!findPaneById(layout.root, paneId) || isLastVisibleOrdinaryPane(layout, paneId, explorerSidebarPaneId))
    return null;
  // Has to be looked up before the removal, while the pane still marks its place in the tree.
  const fallback = findNearestSiblingPaneId(layout.root, paneId);
  const root = removePaneFromTree(layout.root, paneId);
  const previous = layout.focusedPaneId;
  // The focus stays where it was if that pane remains and is not the explorer's. A neighbour that
  // is the explorer's is passed over for the first other pane in sight.
  const focusedPaneId = getFocusedPaneIdAfterTabClose(root, { previous, fallback, except: explorerSidebarPaneId });
  return createLayout({ ...layout, root, focusedPaneId });
}

/** The named tabs come first, then the others as they stood. */
export function reorderPaneTabsInLayout({
  layout,
  paneId,
  tabIds,
}: PaneOf & { tabIds: readonly string[] }): WorkspaceLayout | null {
  const pane = findPaneById(layout.root, paneId);
  if (!pane) return null;
  // Ids that the pane does not have are skipped. With tabs a, b, c and the ids c, a, the joined
  // list is c, a, a, b, c, which `createPane` cuts down to c, a, b.
  const named = tabIds.flatMap((id) => pane.tabs.find(({ tabId }) => tabId === id) ?? []);
  // A pane keeps the first of two tabs with the same id.
  const tabs = [...named, ...pane.tabs];
  return createLayout({ ...layout, root: updatePaneInTree(layout.root, paneId, () => ({ ...pane, tabs })) });
}
