import { getDesktopHost } from "./desktop-bridge";
import { isWeb } from "./is-web";

/** In a browser, and in the desktop shell, which shows the same page. */
export { isWeb };
export const isNative = !isWeb;

export function getIsDesktopShellMac(): boolean {
  return getDesktopHost()?.platform === "darwin";
}

/** Phones show one workspace pane at a time, however wide the screen. */
export function supportsDesktopPaneSplits(): boolean {
  return isWeb;
}
