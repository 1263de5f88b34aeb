/*
 * Works out how much room the window's buttons take, and how much of that concerns one part of the
 * screen. The chrome mode and fullscreen state first give an obstruction for the whole window. The
 * later functions filter it by the corners a part touches, and turn what remains into a yes or no,
 * side paddings or a height.
 */
import type { DesktopWindowChromeMode } from "@/device/desktop-bridge";
import { DESKTOP_TRAFFIC_LIGHT_HEIGHT, DESKTOP_TRAFFIC_LIGHT_WIDTH } from "../layout";
import { windowChromeCornersInclude, type WindowChromeCorner, type WindowChromeCorners } from "./window-chrome-corners";
import { getDesktopWindowControlsPresentation, getDesktopWindowControlsWidth } from "./window-controls-presentation";

interface Size {
  width: number;
  height: number;
}

/** How much of each top corner the window's own buttons cover. */
export interface WindowChromeObstruction {
  topLeft: Size | null;
  topRight: Size | null;
}

export const noObstruction: WindowChromeObstruction = { topLeft: null, topRight: null };

export function resolveWindowChromeObstruction({
  mode,
  isFullscreen,
}: {
  mode: DesktopWindowChromeMode | null;
  isFullscreen: boolean;
}): WindowChromeObstruction {
  // Outside the shell and in fullscreen no corner is covered. Both share one constant object, so
  // the context value stays the same between renders.
  if (mode === null || isFullscreen) return noObstruction;
  if (mode === "native-mac")
    return { topLeft: { width: DESKTOP_TRAFFIC_LIGHT_WIDTH, height: DESKTOP_TRAFFIC_LIGHT_HEIGHT }, topRight: null };
  // The app's own buttons stand at the right, the mac's at the left. For "custom-windows" the
  // width is 3 × 46 = 138.
  const height = getDesktopWindowControlsPresentation(mode).railHeight;
  return { topLeft: null, topRight: { width: getDesktopWindowControlsWidth(mode), height } };
}

interface Owned {
  obstruction: WindowChromeObstruction;
  corners: WindowChromeCorners;
}

/**
 * Null has two causes that callers cannot tell apart: the part does not touch the corner, or no
 * buttons stand there.
 */
function getOwnedObstruction({ obstruction, corners }: Owned, corner: WindowChromeCorner): Size | null {
  if (!windowChromeCornersInclude(corners, corner)) return null;
  return corner === "top-left" ? obstruction.topLeft : obstruction.topRight;
}

export function resolveHasOwnedWindowChromeObstruction({
  corner,
  ...owned
}: Owned & { corner: WindowChromeCorner }): boolean {
  return getOwnedObstruction(owned, corner) !== null;
}

/** "inline" stands beside the buttons, and "below" is as tall as they are. */
export type WindowChromeSafeAreaPlacement = "inline" | "below";

export function resolveWindowChromeSafeArea({
  placement,
  ...owned
}: Owned & { placement?: WindowChromeSafeAreaPlacement }):
  | { height: number }
  | { paddingLeft: number; paddingRight: number } {
  const left = getOwnedObstruction(owned, "top-left");
  const right = getOwnedObstruction(owned, "top-right");
  // "below" needs a single height, so the taller side decides. Any other placement, also none,
  // gets the paddings, with 0 for a free corner.
  if (placement === "below") return { height: Math.max(left?.height ?? 0, right?.height ?? 0) };
  return { paddingLeft: left?.width ?? 0, paddingRight: right?.width ?? 0 };
}
