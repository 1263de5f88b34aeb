/*
 * Turns a layout tree into one that can be shown and worked in. Stripping temporary tabs may empty
 * panes, so restoring comes after it: it first secures an ordinary pane in sight, then fills
 * whatever is empty. Ensuring the explorer looks for its pane and otherwise splits one off, hides
 * it and has it filled by the same restoring step. Layouts are not changed in place; new ones are
 * returned, or the given one where nothing has to change.
 */
import { createNewWorkspaceTab, type WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { EXPLORER_SIDEBAR_PANE_ID, EXPLORER_SIZES, createDefaultExplorerSidebarTabs } from "./default-layouts.ts";
import {
  createGroupNode,
  createLayout,
  createPane,
  createPaneNode,
  mapPanes,
  updatePaneInTree,
  type CreateNodeId,
} from "./layout-tree.ts";
import {
  DEFAULT_PANE_ID,
  collectAllPanes,
  findOrdinaryPane,
  findPaneById,
  listPanes,
  type WorkspaceLayout,
  type WorkspaceLayoutNode,
} from "./layout.ts";
import { setPaneHiddenInLayout, splitPaneEmptyInLayout } from "./pane-operations.ts";

/** The pane that serves as the explorer: the one remembered, if it is there, else the one that carries the name. */
export function resolveExplorerSidebarPaneId(
  { root }: WorkspaceLayout,
  rememberedPaneId: string | null | undefined,
): string | null {
  // A remembered id whose pane has since gone falls through to the fixed id, just as no remembered
  // id does.
  return (findPaneById(root, rememberedPaneId ?? null) ?? findPaneById(root, EXPLORER_SIDEBAR_PANE_ID))?.id ?? null;
}

/** The explorer shows what one works on, and is not where one works: the focus stays with the other panes. */
export function keepWorkspaceFocusOutOfExplorerSidebar(
  layout: WorkspaceLayout,
  explorerSidebarPaneId: string | null,
  preferredPaneId: string | null,
): WorkspaceLayout {
  if (!explorerSidebarPaneId || layout.focusedPaneId !== explorerSidebarPaneId) return layout;
  // With no ordinary pane to take it, the focus becomes null rather than staying in the explorer.
  return { ...layout, focusedPaneId: findOrdinaryPane(layout, explorerSidebarPaneId, preferredPaneId)?.id ?? null };
}

const isEphemeral = ({ target }: WorkspaceTab) => target.kind === "new_tab" || target.kind === "commit_diff";

/** Without what is only for now. That can leave panes empty. */
export function stripEphemeralTabsFromLayout(layout: WorkspaceLayout): WorkspaceLayout {
  // Panes without such tabs are handed back as the same object. The identity check below needs
  // this to tell that nothing changed.
  const root = mapPanes(layout.root, (pane) =>
    pane.tabs.some(isEphemeral) ? createPane({ ...pane, tabs: pane.tabs.filter((tab) => !isEphemeral(tab)) }) : pane,
  );
  return root === layout.root ? layout : createLayout({ ...layout, root });
}

/** Gives every pane a tab, and the person a pane to work in. */
export function restoreWorkspaceLayout(
  layout: WorkspaceLayout,
  explorerSidebarPaneId: string | null,
  createNodeId: CreateNodeId,
): WorkspaceLayout {
  // This must come before the filling, because the pane it may add has no tabs yet.
  const { root, focusedPaneId } = withOrdinaryPane(layout, explorerSidebarPaneId, createNodeId);
  const filled = mapPanes(root, (pane) => {
    if (pane.tabs.length > 0) return pane;
    const isExplorer = pane.id === explorerSidebarPaneId;
    return createPane({
      ...pane,
      tabs: isExplorer ? createDefaultExplorerSidebarTabs(root) : [createNewWorkspaceTab()],
    });
  });
  return createLayout({ ...layout, root: filled, focusedPaneId });
}

/**
 * Tries three things in turn: an ordinary pane already in sight leaves the layout alone, a hidden
 * one is brought into sight and focused, and only without either is a new one made.
 */
function withOrdinaryPane(
  layout: WorkspaceLayout,
  explorerSidebarPaneId: string | null,
  createNodeId: CreateNodeId,
): Pick<WorkspaceLayout, "root" | "focusedPaneId"> {
  const { root } = layout;
  const isOrdinary = ({ id }: { id: string }) => id !== explorerSidebarPaneId;
  if (collectAllPanes(root).some(isOrdinary)) return layout;
  const hidden = listPanes(root).find(isOrdinary);
  if (hidden) {
    return { root: updatePaneInTree(root, hidden.id, () => ({ ...hidden, hidden: false })), focusedPaneId: hidden.id };
  }
  // If the explorer itself holds the default id, the new pane needs another one, or two panes
  // would share an id and lookups could not tell them apart.
  const id = explorerSidebarPaneId === DEFAULT_PANE_ID ? createNodeId("pane") : DEFAULT_PANE_ID;
  const children = [createPaneNode({ id, tabs: [] }), root];
  return { root: besideExplorer(children, createNodeId), focusedPaneId: id };
}

/**
 * The order of the children matters: callers pass the work area first and the explorer second, and
 * the sizes are matched to them by position.
 */
export function besideExplorer(children: WorkspaceLayoutNode[], createNodeId: CreateNodeId): WorkspaceLayoutNode {
  return createGroupNode({ id: createNodeId("group"), direction: "horizontal", children, sizes: EXPLORER_SIZES });
}

/** Finds the explorer's pane, or makes one out of sight. Null where there is no room for it. */
export function ensurePersistedExplorerSidebarPane(
  layout: WorkspaceLayout,
  rememberedPaneId: string | null | undefined,
  createNodeId: CreateNodeId,
): { layout: WorkspaceLayout; paneId: string } | null {
  const paneId = resolveExplorerSidebarPaneId(layout, rememberedPaneId);
  if (paneId) {
    return { layout: keepWorkspaceFocusOutOfExplorerSidebar(layout, paneId, layout.focusedPaneId), paneId };
  }
  // A focused id that is null or names no pane leads to the first pane in sight.
  const target = findPaneById(layout.root, layout.focusedPaneId) ?? collectAllPanes(layout.root)[0];
  const split = target && splitPaneEmptyInLayout({ layout, targetPaneId: target.id, position: "right", createNodeId });
  if (!split) return null;
  const hidden = setPaneHiddenInLayout({ ...split, hidden: true }) ?? split.layout;
  // Splitting and hiding may have moved the focus, so it is set anew: null stays null, otherwise
  // the pane that was split has it.
  const empty = { ...hidden, focusedPaneId: layout.focusedPaneId && target.id };
  // Emptied on purpose: restoring fills only panes without tabs, and gives this one the explorer's
  // default tabs because its id is passed as the explorer's.
  const root = updatePaneInTree(empty.root, split.paneId, (pane) => ({ ...pane, tabs: [] }));
  return { layout: restoreWorkspaceLayout({ ...empty, root }, split.paneId, createNodeId), paneId: split.paneId };
}
