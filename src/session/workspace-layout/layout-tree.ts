import { createNewWorkspaceTab, type WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import {
  collectAllPanes,
  collectAllTabs,
  findPaneById,
  findPaneContainingTab,
  type SplitDirection,
  type WorkspaceLayout,
  type WorkspaceLayoutNode,
  type WorkspacePane,
  type WorkspaceSplitGroup,
} from "./layout.ts";
import { normalizeSizes } from "./split-shares.ts";

/** The edits of a layout's tree. Each rebuilds what leads to the change, and keeps the other panes as they are. */

/** Where a new pane stands, seen from another. */
export type SplitPosition = "left" | "right" | "top" | "bottom";

export type CreateNodeId = (kind: "pane" | "group") => string;

interface PaneContent {
  id: string;
  tabs: readonly WorkspaceTab[];
  focusedTabId?: string | null;
  hidden?: boolean;
}

/** Whatever was done to its tabs, a pane shows one that it has. */
export function createPane({ id, tabs, focusedTabId = null, hidden }: PaneContent): WorkspacePane {
  const own = tabs.filter(({ tabId }, index) => tabs.findIndex((tab) => tab.tabId === tabId) === index);
  const tabIds = own.map(({ tabId }) => tabId);
  const focused = focusedTabId !== null && tabIds.includes(focusedTabId) ? focusedTabId : (tabIds.at(-1) ?? null);
  return { id, tabs: own, tabIds, focusedTabId: focused, ...(hidden && { hidden: true as const }) };
}

export function createPaneNode(content: PaneContent): WorkspaceLayoutNode {
  return { kind: "pane", pane: createPane(content) };
}

interface GroupContent extends Omit<WorkspaceSplitGroup, "sizes"> {
  sizes: readonly unknown[];
}

export function createGroupNode({ id, direction, children, sizes }: GroupContent): WorkspaceLayoutNode {
  return { kind: "group", group: { id, direction, children, sizes: normalizeSizes(sizes, children.length) } };
}

/** A layout remembers where tabs came from as long as both are open. */
export function createLayout({ root, focusedPaneId, parentTabIdByTabId }: WorkspaceLayout): WorkspaceLayout {
  const open = new Set(collectAllTabs(root).map(({ tabId }) => tabId));
  const parents = Object.entries(parentTabIdByTabId ?? {});
  const known = parents.filter(([child, parent]) => child !== parent && open.has(child) && open.has(parent));
  if (known.length === 0) return { root, focusedPaneId };
  const isSame = known.length === parents.length && parentTabIdByTabId;
  return { root, focusedPaneId, parentTabIdByTabId: isSame || Object.fromEntries(known) };
}

/** Changes the panes for which there is a new one. */
export function mapPanes(
  node: WorkspaceLayoutNode,
  change: (pane: WorkspacePane) => WorkspacePane,
): WorkspaceLayoutNode {
  if (node.kind === "pane") {
    const pane = change(node.pane);
    return pane === node.pane ? node : { kind: "pane", pane };
  }
  const children = node.group.children.map((child) => mapPanes(child, change));
  const isSame = children.every((child, index) => child === node.group.children[index]);
  return isSame ? node : { kind: "group", group: { ...node.group, children } };
}

export function updatePaneInTree(
  root: WorkspaceLayoutNode,
  paneId: string,
  change: (pane: WorkspacePane) => PaneContent,
): WorkspaceLayoutNode {
  return mapPanes(root, (pane) => (pane.id === paneId ? createPane(change(pane)) : pane));
}

/** A tree never loses its last pane, which gets a new tab instead. */
export function removePaneFromTree(root: WorkspaceLayoutNode, paneId: string): WorkspaceLayoutNode {
  return withoutPane(root, paneId) ?? createPaneNode({ id: paneId, tabs: [createNewWorkspaceTab()] });
}

function withoutPane(node: WorkspaceLayoutNode, paneId: string): WorkspaceLayoutNode | null {
  if (node.kind === "pane") return node.pane.id === paneId ? null : node;
  const { group } = node;
  const left = group.children.map((child, index) => ({ child: withoutPane(child, paneId), size: group.sizes[index] }));
  if (left.every(({ child }, index) => child === group.children[index])) return node;
  const staying = left.flatMap(({ child, size }) => (child ? [{ child, size }] : []));
  // A single child needs no group.
  if (staying.length < 2) return staying[0]?.child ?? null;
  return createGroupNode({
    ...group,
    children: staying.map(({ child }) => child),
    sizes: staying.map(({ size }) => size),
  });
}

/** The pane in sight that takes over when another goes: the one before it, else the one after, as near as there is. */
export function findNearestSiblingPaneId(root: WorkspaceLayoutNode, paneId: string): string | null {
  /** Undefined where the pane is not below the node. */
  function search(node: WorkspaceLayoutNode): string | null | undefined {
    if (node.kind === "pane") return node.pane.id === paneId ? null : undefined;
    const { children } = node.group;
    for (const [index, child] of children.entries()) {
      const found = search(child);
      if (found) return found;
      if (found === undefined) continue;
      const before = children.slice(0, index).flatMap(collectAllPanes);
      const after = children.slice(index + 1).flatMap(collectAllPanes);
      return (before.at(-1) ?? after[0])?.id ?? null;
    }
    return undefined;
  }
  return search(root) ?? null;
}

interface Placing {
  paneId: string;
  position: SplitPosition;
  createNodeId: CreateNodeId;
}

/** Puts a pane beside another: into its group where that runs the same way, else both into a new one. */
export function placeBesidePane(
  root: WorkspaceLayoutNode,
  added: WorkspaceLayoutNode,
  { paneId, position, createNodeId }: Placing,
): WorkspaceLayoutNode {
  const direction: SplitDirection = position === "left" || position === "right" ? "horizontal" : "vertical";
  const isAfter = position === "right" || position === "bottom";
  const isTarget = (node: WorkspaceLayoutNode) => node.kind === "pane" && node.pane.id === paneId;
  const pair = (node: WorkspaceLayoutNode) => (isAfter ? [node, added] : [added, node]);

  function place(node: WorkspaceLayoutNode): WorkspaceLayoutNode {
    if (isTarget(node)) {
      return createGroupNode({ id: createNodeId("group"), direction, children: pair(node), sizes: [0.5, 0.5] });
    }
    if (node.kind === "pane") return node;
    const { group } = node;
    if (group.direction === direction && group.children.some(isTarget)) {
      const children = group.children.flatMap((child) => (isTarget(child) ? pair(child) : [child]));
      const sizes = group.children.flatMap((child, index) => {
        const share = group.sizes[index]!;
        return isTarget(child) ? [share / 2, share / 2] : [share];
      });
      return createGroupNode({ ...group, children, sizes });
    }
    const children = group.children.map(place);
    const isSame = children.every((child, index) => child === group.children[index]);
    return isSame ? node : createGroupNode({ ...group, children });
  }
  return place(root);
}

/** Takes a tab out. A pane that it leaves empty goes, unless it is to stay: then it gets a new tab. */
export function detachTabFromTree(
  root: WorkspaceLayoutNode,
  tabId: string,
  mayStayEmpty: (pane: WorkspacePane) => boolean,
): { root: WorkspaceLayoutNode; tab: WorkspaceTab | null } {
  const pane = findPaneContainingTab(root, tabId);
  const tab = pane?.tabs.find((own) => own.tabId === tabId);
  if (!pane || !tab) return { root, tab: null };
  const others = pane.tabs.filter((own) => own !== tab);
  if (others.length === 0 && !mayStayEmpty(pane)) return { root: removePaneFromTree(root, pane.id), tab };
  const tabs = others.length > 0 ? others : [createNewWorkspaceTab()];
  return { root: updatePaneInTree(root, pane.id, () => ({ ...pane, tabs })), tab };
}

/** Whether the pane has nothing but an empty tab, and only waits for something to be opened in it. */
export function isSoleNewTabPane({ tabs }: WorkspacePane): boolean {
  return tabs.length === 1 && tabs[0]!.target.kind === "new_tab";
}

export interface TabInsertion {
  tab: WorkspaceTab;
  /** Stands before the new one. At the end when it is not there. */
  afterTabId?: string | undefined;
  /** The new one when left out. */
  focusedTabId?: string | null;
}

export function insertTabIntoPane(pane: WorkspacePane, { tab, afterTabId, focusedTabId }: TabInsertion): WorkspacePane {
  const focused = focusedTabId === undefined ? tab.tabId : focusedTabId;
  if (tab.target.kind !== "new_tab" && isSoleNewTabPane(pane)) return createPane({ ...pane, tabs: [tab] });
  if (pane.tabIds.includes(tab.tabId)) {
    const tabs = pane.tabs.map((own) => (own.tabId === tab.tabId ? tab : own));
    return createPane({ ...pane, tabs, focusedTabId: focused });
  }
  const index = afterTabId === undefined ? -1 : pane.tabIds.indexOf(afterTabId);
  const end = index < 0 ? pane.tabs.length : index + 1;
  const tabs = [...pane.tabs.slice(0, end), tab, ...pane.tabs.slice(end)];
  return createPane({ ...pane, tabs, focusedTabId: focused });
}

/** The new one stands where the old one stood, and has the focus if that had it. */
export function replaceTabInTree(
  root: WorkspaceLayoutNode,
  tabId: string,
  next: Omit<WorkspaceTab, "createdAt">,
): WorkspaceLayoutNode {
  return mapPanes(root, (pane) => {
    if (!pane.tabIds.includes(tabId)) return pane;
    const tabs = pane.tabs.map((tab) => (tab.tabId === tabId ? { ...next, createdAt: tab.createdAt } : tab));
    return createPane({ ...pane, tabs, focusedTabId: pane.focusedTabId === tabId ? next.tabId : pane.focusedTabId });
  });
}

/** The pane that has the focus after a change: the same one, the one named for that case, or the first in sight. */
export function getFocusedPaneIdAfterTabClose(
  root: WorkspaceLayoutNode,
  { previous, fallback, except }: { previous: string | null; fallback: string | null; except?: string | null },
): string | null {
  if (previous === null) return null;
  const isThere = (id: string | null): id is string => id !== except && findPaneById(root, id) !== null;
  if (isThere(previous)) return previous;
  if (isThere(fallback)) return fallback;
  return collectAllPanes(root).find(({ id }) => id !== except)?.id ?? null;
}
