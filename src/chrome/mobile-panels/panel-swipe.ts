import type { MobilePanelTarget } from "@/panels/panel-state/panel-state";
import { getMobilePanelAnchor } from "./panel-motion";

/** A way from one panel to its neighbour. */
export interface PanelSwipe {
  from: MobilePanelTarget;
  to: MobilePanelTarget;
  /** Of the finger: 1 to the right, -1 to the left. */
  direction: 1 | -1;
}

export const panelSwipes = {
  openAgentList: { from: "agent", to: "agent-list", direction: 1 },
  closeAgentList: { from: "agent-list", to: "agent", direction: -1 },
  openFileExplorer: { from: "agent", to: "file-explorer", direction: -1 },
  closeFileExplorer: { from: "file-explorer", to: "agent", direction: 1 },
} satisfies Record<string, PanelSwipe>;

export type MobilePanelGestureIntent = "fail" | "activate" | "wait";

/** From the first moves of a touch: whether it is a swipe to a panel, something else, or not yet clear. */
export function resolveMobilePanelGestureIntent(touch: {
  deltaX: number;
  deltaY: number;
  direction: 1 | -1;
  openGesturesBlocked: boolean;
}): MobilePanelGestureIntent {
  "worklet";
  const across = Math.abs(touch.deltaX);
  const along = Math.abs(touch.deltaY);
  const directed = touch.deltaX * touch.direction;
  if (touch.openGesturesBlocked || directed <= -10 || (along > 10 && along > across)) return "fail";
  return directed >= 15 && across > along ? "activate" : "wait";
}

/** Where the strip stands while the finger drags it. */
export function getDraggedPosition({ from }: PanelSwipe, translationX: number, width: number): number {
  "worklet";
  return getMobilePanelAnchor(from) - translationX / width;
}

/** A third of the way is enough, or a flick. */
export function resolveSwipeTarget(
  { from, to, direction }: PanelSwipe,
  release: { translationX: number; velocityX: number },
  width: number,
): MobilePanelTarget {
  "worklet";
  return direction * release.translationX > width / 3 || direction * release.velocityX > 500 ? to : from;
}

const MOBILE_WEB_EDGE_SWIPE_WIDTH = 32;

/** In a page, what lies away from its edges keeps its swipes; an open panel is swiped away from anywhere. */
export function isInPageSwipeZone({ from, direction }: PanelSwipe, x: number, width: number): boolean {
  if (from !== "agent") return true;
  return direction === 1 ? x <= MOBILE_WEB_EDGE_SWIPE_WIDTH : x >= width - MOBILE_WEB_EDGE_SWIPE_WIDTH;
}
