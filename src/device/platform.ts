import { getDesktopHost, isDesktopShellRuntime } from "./desktop-bridge";
import { isWeb } from "./is-web";

/** In a browser, and in the desktop shell, which shows the same page. */
export { isWeb };
export const isNative = !isWeb;

export { isDesktopShellRuntime as getIsDesktopShell, isDesktopShellRuntime as getIsDesktopShellRuntime };

export function getIsDesktopShellMac(): boolean {
  return getDesktopHost()?.platform === "darwin";
}

export { getIsDesktopShellMac as getIsDesktopShellRuntimeMac };

/** Phones show one workspace pane at a time, however wide the screen. */
export function supportsDesktopPaneSplits(): boolean {
  return isWeb;
}
