import type { WorkspaceTab } from "./workspace-tab.ts";

export interface WorkspacePane {
  id: string;
  /** In the order on screen. */
  tabs: WorkspaceTab[];
  /** Those of `tabs`. */
  tabIds: string[];
  focusedTabId: string | null;
  /** Only for a pane that is out of sight, which keeps its place and its tabs. */
  hidden?: true;
}

export interface WorkspaceSplitGroup {
  id: string;
  /** "horizontal" lays its children side by side. */
  direction: "horizontal" | "vertical";
  children: WorkspaceLayoutNode[];
  /** One share for each child. */
  sizes: number[];
}

export type WorkspaceLayoutNode = { kind: "pane"; pane: WorkspacePane } | { kind: "group"; group: WorkspaceSplitGroup };

/** How the panes of a workspace are laid out. Never changed in place. */
export interface WorkspaceLayout {
  root: WorkspaceLayoutNode;
  focusedPaneId: string | null;
  /** From which tab a tab was opened. */
  parentTabIdByTabId?: Record<string, string>;
}

/** Where a tab opens: in the pane in use, or in a named one, which "pane" also moves an open tab into. */
export type WorkspaceTabPlacement = { mode: "focused" | "ambient" } | { mode: "prefer" | "pane"; paneId: string };

export function findPaneById(node: WorkspaceLayoutNode, paneId: string | null): WorkspacePane | null {
  if (!paneId) return null;
  if (node.kind === "pane") return node.pane.id === paneId ? node.pane : null;
  for (const child of node.group.children) {
    const found = findPaneById(child, paneId);
    if (found) return found;
  }
  return null;
}
