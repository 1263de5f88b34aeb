import { use } from "react";
import { windowChromeCornersInclude, type WindowChromeCorner, type WindowChromeCorners } from "./window-chrome-corners";
import { resolveHasOwnedWindowChromeObstruction } from "./window-chrome-obstruction";
import {
  WindowChromeCornersContext,
  WindowChromeObstructionContext,
  WindowChromeStateContext,
} from "./window-chrome-provider";
import type { CustomWindowChromeMode } from "./window-controls-presentation";

/** The corners of the window that this part of the screen touches. */
export function useWindowChromeCorners(): WindowChromeCorners {
  return use(WindowChromeCornersContext);
}

export function useOwnsWindowChromeCorner(corner: WindowChromeCorner): boolean {
  return windowChromeCornersInclude(useWindowChromeCorners(), corner);
}

/** Whether the window has buttons in that corner, even if this part of the screen does not touch it. */
export function useHasWindowChromeObstruction(corner: WindowChromeCorner): boolean {
  return resolveHasOwnedWindowChromeObstruction({
    obstruction: use(WindowChromeObstructionContext),
    corners: "both",
    corner,
  });
}

interface CustomDesktopWindowControls {
  visible: boolean;
  mode: CustomWindowChromeMode | null;
  isMaximized: boolean;
}

/** About the buttons that the app draws itself. */
export function useCustomDesktopWindowControls(): CustomDesktopWindowControls {
  const { mode, isFullscreen, isMaximized } = use(WindowChromeStateContext);
  const customMode = mode === "native-mac" ? null : mode;
  return { visible: customMode !== null && !isFullscreen, mode: customMode, isMaximized };
}
