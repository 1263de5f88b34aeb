import { MAX_TREE_RAIL_WIDTH, MIN_TREE_RAIL_WIDTH } from "@/panels/panel-state/panel-state";

/** What stands beside the rail keeps so much, as long as the rail has its least width. */
const CONTENT_WIDTH = 240;

/** Also runs in worklets, while the rail's edge is dragged. */
export function resolveVisibleTreeRailWidth(
  requestedWidth: number,
  containerWidth: number,
  minimumWidth = MIN_TREE_RAIL_WIDTH,
): number {
  "worklet";
  const clamped = Math.max(minimumWidth, Math.min(MAX_TREE_RAIL_WIDTH, requestedWidth));
  return Math.min(clamped, Math.max(minimumWidth, containerWidth - CONTENT_WIDTH));
}

/** A hidden container measures nothing. */
export function acceptTreeRailContainerMeasurement(previous: number, measured: number): number {
  return measured > 0 ? measured : previous;
}
