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
