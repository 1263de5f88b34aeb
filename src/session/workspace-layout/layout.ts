import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";

export interface WorkspacePane {
  id: string;
  /** In the order on screen. */
  tabs: readonly WorkspaceTab[];
  /** The ids of `tabs`, in the same order. */
  tabIds: readonly string[];
  focusedTabId: string | null;
  /** Only for a pane that is out of sight, which keeps its place and its tabs. */
  hidden?: true;
}

export type SplitDirection = "horizontal" | "vertical";

export interface WorkspaceSplitGroup {
  id: string;
  /** "horizontal" lays its children side by side. */
  direction: SplitDirection;
  children: readonly WorkspaceLayoutNode[];
  /** One share for each child. Together they are 1. */
  sizes: readonly number[];
}

export type WorkspaceLayoutNode = { kind: "pane"; pane: WorkspacePane } | { kind: "group"; group: WorkspaceSplitGroup };

/** How the panes of a workspace are laid out. Never changed in place. */
export interface WorkspaceLayout {
  root: WorkspaceLayoutNode;
  focusedPaneId: string | null;
  /** From which tab a tab was opened. */
  parentTabIdByTabId?: Readonly<Record<string, string>>;
}

/** Where a tab opens: in the pane in use, or in a named one, which "pane" also moves an open tab into. */
export type WorkspaceTabPlacement = { mode: "focused" | "ambient" } | { mode: "prefer" | "pane"; paneId: string };

/** The pane of a fresh layout. */
export const DEFAULT_PANE_ID = "main";

/** All panes, also those out of sight, as one reads them: from left to right and from top to bottom. */
export function listPanes(node: WorkspaceLayoutNode): WorkspacePane[] {
  return node.kind === "pane" ? [node.pane] : node.group.children.flatMap(listPanes);
}

/** The panes in sight. */
export function collectAllPanes(root: WorkspaceLayoutNode): WorkspacePane[] {
  return listPanes(root).filter(({ hidden }) => !hidden);
}

export function collectAllTabs(root: WorkspaceLayoutNode): WorkspaceTab[] {
  return listPanes(root).flatMap(({ tabs }) => tabs);
}

/** Where one works: the pane preferred if it is in sight, else the one that a layout begins with, else the first. */
export function findOrdinaryPane(
  { root }: WorkspaceLayout,
  explorerSidebarPaneId: string | null,
  preferredPaneId: string | null = null,
): WorkspacePane | undefined {
  const ordinary = collectAllPanes(root).filter(({ id }) => id !== explorerSidebarPaneId);
  const find = (paneId: string | null) => ordinary.find(({ id }) => id === paneId);
  return find(preferredPaneId) ?? find(DEFAULT_PANE_ID) ?? ordinary[0];
}

export function findPaneById(root: WorkspaceLayoutNode, paneId: string | null): WorkspacePane | null {
  return listPanes(root).find(({ id }) => id === paneId) ?? null;
}

export function findPaneContainingTab(root: WorkspaceLayoutNode, tabId: string): WorkspacePane | null {
  return listPanes(root).find(({ tabIds }) => tabIds.includes(tabId)) ?? null;
}

export function findTab(root: WorkspaceLayoutNode, tabId: string): WorkspaceTab | null {
  return collectAllTabs(root).find((tab) => tab.tabId === tabId) ?? null;
}

export function getTreeDepth(node: WorkspaceLayoutNode): number {
  return node.kind === "pane" ? 1 : 1 + Math.max(...node.group.children.map(getTreeDepth));
}

/** The explorer beside them does not count: without an ordinary pane there would be nowhere to work. */
export function isLastVisibleOrdinaryPane(
  { root }: WorkspaceLayout,
  paneId: string,
  explorerSidebarPaneId: string | null,
): boolean {
  const ordinary = collectAllPanes(root).filter(({ id }) => id !== explorerSidebarPaneId);
  return ordinary.length === 1 && ordinary[0]!.id === paneId;
}

/** Whether a pane may be closed, or hidden when it is the explorer's. */
export function canDismissPaneInLayout(
  layout: WorkspaceLayout,
  paneId: string,
  explorerSidebarPaneId: string | null,
): boolean {
  const visible = collectAllPanes(layout.root);
  if (!visible.some(({ id }) => id === paneId)) return false;
  return paneId === explorerSidebarPaneId
    ? visible.length > 1
    : !isLastVisibleOrdinaryPane(layout, paneId, explorerSidebarPaneId);
}

export function getFocusedBrowserId(layout: WorkspaceLayout | null | undefined): string | null {
  const pane = layout ? findPaneById(layout.root, layout.focusedPaneId) : null;
  if (!pane || pane.hidden) return null;
  const target = pane.tabs.find(({ tabId }) => tabId === pane.focusedTabId)?.target;
  return target?.kind === "browser" ? target.browserId : null;
}
