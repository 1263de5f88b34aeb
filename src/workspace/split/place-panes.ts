import {
  listPanes,
  type SplitDirection,
  type WorkspaceLayoutNode,
  type WorkspacePane,
} from "@/session/workspace-layout/layout";

/** In shares of the space that all panes have together. */
export interface PaneBox {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface PlacedPane {
  pane: WorkspacePane;
  box: PaneBox;
  isShown: boolean;
}

/** The line between two neighbours, which can be dragged. */
export interface SplitBorder {
  groupId: string;
  /** The border follows the child with this index in its group. */
  index: number;
  direction: SplitDirection;
  sizes: readonly number[];
  /** Without any thickness. */
  box: PaneBox;
  /** How much of the whole its group takes, in its direction. */
  groupLength: number;
}

const whole: PaneBox = { left: 0, top: 0, width: 1, height: 1 };

/**
 * Reckons where each pane stands. On the screen all are siblings, so that none is ever mounted anew, wherever it goes.
 * Those out of sight leave their room to the others.
 */
export function placePanes(
  root: WorkspaceLayoutNode,
  isShown: (pane: WorkspacePane) => boolean,
): { panes: PlacedPane[]; borders: SplitBorder[] } {
  const panes: PlacedPane[] = [];
  const borders: SplitBorder[] = [];
  const isVisible = (node: WorkspaceLayoutNode) => listPanes(node).some(isShown);

  function place(node: WorkspaceLayoutNode, box: PaneBox): void {
    if (node.kind === "pane") {
      panes.push({ pane: node.pane, box, isShown: isShown(node.pane) });
      return;
    }
    const { id, direction, children, sizes } = node.group;
    const isRow = direction === "horizontal";
    const shares = children.map((child, index) => (isVisible(child) ? sizes[index]! : 0));
    const total = shares.reduce((sum, share) => sum + share, 0) || 1;
    const groupLength = isRow ? box.width : box.height;
    let start = isRow ? box.left : box.top;
    for (const [index, child] of children.entries()) {
      const length = (shares[index]! / total) * groupLength;
      place(child, isRow ? { ...box, left: start, width: length } : { ...box, top: start, height: length });
      start += length;
      const next = children[index + 1];
      if (!next || !isVisible(child) || !isVisible(next)) continue;
      const line = isRow ? { ...box, left: start, width: 0 } : { ...box, top: start, height: 0 };
      borders.push({ groupId: id, index, direction, sizes, box: line, groupLength });
    }
  }
  place(root, whole);
  return { panes, borders };
}
