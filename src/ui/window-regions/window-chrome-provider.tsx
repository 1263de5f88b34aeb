/*
 * Follows the desktop window and shares what it learns through three contexts: the window's state,
 * the room its buttons take, and the corners a part of the screen touches. News of the shell or
 * the window sets React state, from which mode and obstruction are derived anew on render. Regions
 * further down override only the corners.
 */
import { createContext, useEffect, useState, type ReactNode } from "react";
import {
  getDesktopWindowChromeMode,
  isDesktopShellRuntime,
  type DesktopWindowChromeMode,
} from "@/device/desktop-bridge";
import { followDesktopWindow, type DesktopWindowState } from "@/device/follow-desktop-window";
import { isNative } from "@/device/platform";
import type { WindowChromeCorners } from "./window-chrome-corners";
import { noObstruction, resolveWindowChromeObstruction } from "./window-chrome-obstruction";

export interface WindowChromeState extends DesktopWindowState {
  /** Null outside of the desktop shell. */
  mode: DesktopWindowChromeMode | null;
}

const ordinary: DesktopWindowState = { isFullscreen: false, isMaximized: false };

export const WindowChromeStateContext = createContext<WindowChromeState>({ mode: null, ...ordinary });
export const WindowChromeObstructionContext = createContext(noObstruction);
/**
 * Without a provider no corner is touched, so safe areas add no room for buttons.
 */
export const WindowChromeCornersContext = createContext<WindowChromeCorners>("none");

/** Knows the window's own buttons, and where they are. Stands once around the app. */
export function WindowChromeProvider({ children }: { children: ReactNode }) {
  // The shell may reach the page only after the app has started.
  const [isInShell, setIsInShell] = useState(isDesktopShellRuntime);
  const [{ isFullscreen, isMaximized }, setState] = useState(ordinary);
  useEffect(() => {
    // The effect runs once. What `followDesktopWindow` returns is its cleanup, and has to end the
    // following even if the shell has not answered yet.
    if (isNative) return;
    return followDesktopWindow({ onFound: () => setIsInShell(true), onState: setState });
  }, []);
  // Read while rendering, so `setIsInShell(true)` is enough to bring in the mode of a shell that
  // came late.
  const mode = isInShell ? getDesktopWindowChromeMode() : null;
  const obstruction = resolveWindowChromeObstruction({ mode, isFullscreen });
  const state = { mode, isFullscreen, isMaximized };
  return (
    <WindowChromeStateContext value={state}>
      <WindowChromeObstructionContext value={obstruction}>
        <WindowChromeCornersContext value="both">{children}</WindowChromeCornersContext>
      </WindowChromeObstructionContext>
    </WindowChromeStateContext>
  );
}
