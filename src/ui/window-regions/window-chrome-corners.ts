/**
 * Treats the two top corners as a small set written as a single word. Overlap and removal ask
 * about each corner on its own, then put the two answers together into a word again.
 */
export type WindowChromeCorner = "top-left" | "top-right";

/** The top corners of the window that a part of the screen touches. */
export type WindowChromeCorners = "both" | WindowChromeCorner | "none";

export function windowChromeCornersInclude(corners: WindowChromeCorners, corner: WindowChromeCorner): boolean {
  return corners === "both" || corners === corner;
}

function windowChromeCornersFromFlags(ownsLeft: boolean, ownsRight: boolean): WindowChromeCorners {
  if (ownsLeft) return ownsRight ? "both" : "top-left";
  return ownsRight ? "top-right" : "none";
}

/**
 * "both" gives back the other one unchanged, while "top-left" with "top-right" gives "none". The
 * result never has a corner that either side lacks.
 */
export function intersectWindowChromeCorners(one: WindowChromeCorners, other: WindowChromeCorners) {
  const isInBoth = (corner: WindowChromeCorner) =>
    windowChromeCornersInclude(one, corner) && windowChromeCornersInclude(other, corner);
  return windowChromeCornersFromFlags(isInBoth("top-left"), isInBoth("top-right"));
}

/**
 * Removing a corner that is not there changes nothing.
 */
export function removeWindowChromeCorner(corners: WindowChromeCorners, removed: WindowChromeCorner) {
  const stays = (corner: WindowChromeCorner) => corner !== removed && windowChromeCornersInclude(corners, corner);
  return windowChromeCornersFromFlags(stays("top-left"), stays("top-right"));
}
