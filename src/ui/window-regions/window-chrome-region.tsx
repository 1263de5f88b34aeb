import type { ReactNode } from "react";
import { useWindowChromeCorners } from "./use-window-chrome";
import { intersectWindowChromeCorners, type WindowChromeCorners } from "./window-chrome-corners";
import { WindowChromeCornersContext } from "./window-chrome-provider";

interface Props {
  corners: WindowChromeCorners;
  children: ReactNode;
}

/** A part of the screen that touches only these corners, as far as what it stands in touches them. */
export function WindowChromeRegion({ corners, children }: Props) {
  const owned = intersectWindowChromeCorners(useWindowChromeCorners(), corners);
  return <WindowChromeCornersContext value={owned}>{children}</WindowChromeCornersContext>;
}

/** For what covers the whole window, wherever it is opened. */
export function WindowChromeRootRegion({ corners, children }: Props) {
  return <WindowChromeCornersContext value={corners}>{children}</WindowChromeCornersContext>;
}
