import { STATUS_INDICATOR_FILLED_DOT_SIZE } from "../controls/status-dot-color";

const STATUS_RING_GAP = 1.5;
export const STATUS_RING_STROKE = 1.5;
export const STATUS_RING_SIZE = STATUS_INDICATOR_FILLED_DOT_SIZE + 2 * (STATUS_RING_GAP + STATUS_RING_STROKE);
/** Keeps the ring apart from an icon below it. Among other marks a margin of minus this takes it back. */
export const STATUS_RING_HALO_INSET = 1;
export const STATUS_RING_FRAME_SIZE = STATUS_RING_SIZE + 2 * STATUS_RING_HALO_INSET;
export const STATUS_RING_PERIOD_MS = 900;

/** Where the ring goes that takes the place of an indicator of this size, at this distance from an icon's edges. */
export function getStatusRingOffset(edgeOffset: number, indicatorSize: number): number {
  return edgeOffset - (STATUS_RING_FRAME_SIZE - indicatorSize) / 2;
}

/** In degrees. All rings turn by the same clock, whenever they came. */
export function getStatusRingRotation(nowMs: number): number {
  "worklet";
  return ((nowMs % STATUS_RING_PERIOD_MS) / STATUS_RING_PERIOD_MS) * 360;
}
