import type { SplitPosition } from "@/session/workspace-layout/layout-tree";

/** In the middle a tab joins the pane, at an edge it gets a pane of its own there. */
export type SplitDropPosition = "center" | SplitPosition;

export interface SplitDropPreview {
  paneId: string;
  position: SplitDropPosition;
}

const CENTER_MARGIN = 0.3;
const EDGE_BAND = 0.15;

const isInside = (value: number, length: number) =>
  value >= CENTER_MARGIN * length && value <= length - CENTER_MARGIN * length;

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

interface Point {
  x: number;
  y: number;
}

const clamp = (value: number, most: number) => Math.min(Math.max(value, 0), most);

/**
 * Where in a pane a tab is held: at the middle of what is dragged. That hangs beside the pointer, and reaches out of the
 * window when the pointer is at its edge: as long as the pointer is in the pane, the tab is too. Null outside of it.
 */
export function findPointInPane(pane: Box, dragged: Box, pointer: Point | null): Point | null {
  const toPane = ({ x, y }: Point) => ({ x: x - pane.left, y: y - pane.top });
  const isIn = ({ x, y }: Point) => x >= 0 && x <= pane.width && y >= 0 && y <= pane.height;
  const middle = toPane({ x: dragged.left + dragged.width / 2, y: dragged.top + dragged.height / 2 });
  if (isIn(middle)) return middle;
  if (!pointer || !isIn(toPane(pointer))) return null;
  return { x: clamp(middle.x, pane.width), y: clamp(middle.y, pane.height) };
}

/** Where a tab lands that is held at this point of a pane. */
export function resolveSplitDropPosition({
  width,
  height,
  x,
  y,
}: {
  width: number;
  height: number;
  x: number;
  y: number;
}): SplitDropPosition {
  if (isInside(x, width) && isInside(y, height)) return "center";
  const distances: [SplitPosition, number, number][] = [
    ["left", x, width],
    ["right", width - x, width],
    ["top", y, height],
    ["bottom", height - y, height],
  ];
  const atEdge = distances.find(([, distance, length]) => distance <= EDGE_BAND * length);
  const [position] = atEdge ?? distances.reduce((nearest, edge) => (edge[1] < nearest[1] ? edge : nearest));
  return position;
}
