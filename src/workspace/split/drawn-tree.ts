import { createGroupNode } from "@/session/workspace-layout/layout-tree";
import { createDefaultLayout } from "@/session/workspace-layout/default-layouts";
import type { WorkspaceLayoutNode } from "@/session/workspace-layout/layout";

type SizesByGroup = Readonly<Record<string, readonly number[]>>;

/**
 * The panes as they stand on the screen: the explorer is docked beside them, and shares that a person has dragged go
 * before those of the tree.
 */
export function resolveDrawnTree(
  root: WorkspaceLayoutNode,
  explorerPaneId: string | null,
  sizesByGroup: SizesByGroup = {},
): WorkspaceLayoutNode {
  return removePaneFromSplitTree(root, explorerPaneId, sizesByGroup) ?? createDefaultLayout().root;
}

function removePaneFromSplitTree(
  node: WorkspaceLayoutNode,
  paneId: string | null,
  sizesByGroup: SizesByGroup,
): WorkspaceLayoutNode | null {
  if (node.kind === "pane") return node.pane.id === paneId ? null : node;
  const { group } = node;
  const children = group.children.flatMap((child) => removePaneFromSplitTree(child, paneId, sizesByGroup) ?? []);
  if (children.length < 2) return children[0] ?? null;
  const stored = Object.hasOwn(sizesByGroup, group.id) ? sizesByGroup[group.id] : undefined;
  // Shares from before a split or a close would give the wrong panes the wrong sizes.
  const own = paneId === null ? group.sizes : [];
  return createGroupNode({ ...group, children, sizes: stored?.length === children.length ? stored : own });
}
