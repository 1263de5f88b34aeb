import { MAX_SIDEBAR_WIDTH, MIN_SIDEBAR_WIDTH } from "@/panels/panel-state/panel-state";
import { SETTINGS_DESKTOP_SPLIT_MIN_WIDTH } from "@/ui/layout";
import type { WindowChromeCorners } from "@/ui/window-regions/window-chrome-corners";

/** What the sidebar leaves to the middle of the window, as long as it can shrink itself. */
const MIN_DESKTOP_CENTER_WIDTH = 400;

/** Where the button stands that opens and closes the sidebar. */
export type SidebarToggleOwner = "window" | "content" | "none";

export interface DesktopAppChromeLayout {
  sidebarCorners: WindowChromeCorners;
  contentCorners: WindowChromeCorners;
  sidebarToggleOwner: SidebarToggleOwner;
}

interface SidebarConditions {
  chromeEnabled: boolean;
  isCompactLayout: boolean;
  isMounted: boolean;
  isOpen: boolean;
  canShare: boolean;
}

/** Whether the sidebar stands beside the content. */
export function resolveDesktopSidebarVisibility({ isCompactLayout, ...conditions }: SidebarConditions): boolean {
  return !isCompactLayout && Object.values(conditions).every(Boolean);
}

export function resolveDesktopAppChromeLayout({
  desktopSidebarRendered,
  hasTopLeftWindowControls,
  sidebarControlsEnabled,
}: Record<
  "desktopSidebarRendered" | "hasTopLeftWindowControls" | "sidebarControlsEnabled",
  boolean
>): DesktopAppChromeLayout {
  const isSidebarUnderControls = desktopSidebarRendered && hasTopLeftWindowControls;
  return {
    sidebarCorners: isSidebarUnderControls ? "top-left" : "none",
    contentCorners: isSidebarUnderControls ? "top-right" : "both",
    // Beside the system's buttons it stays in its place, whatever lies below.
    sidebarToggleOwner: sidebarControlsEnabled ? (hasTopLeftWindowControls ? "window" : "content") : "none",
  };
}

/** The least width that the content needs beside a sidebar. */
export function resolveDesktopAppContentMinimum({ isSettingsRoute }: { isSettingsRoute: boolean }): number {
  return isSettingsRoute ? SETTINGS_DESKTOP_SPLIT_MIN_WIDTH : 0;
}

interface Widths {
  requestedWidth: number;
  viewportWidth: number;
}

/** Also runs in worklets, while the sidebar's edge is dragged. */
export function resolveDesktopSidebarWidth({ requestedWidth, viewportWidth }: Widths): number {
  "worklet";
  const widest = Math.min(viewportWidth - MIN_DESKTOP_CENTER_WIDTH, MAX_SIDEBAR_WIDTH);
  return Math.max(Math.min(requestedWidth, widest), MIN_SIDEBAR_WIDTH);
}

export function canDesktopAppSidebarShare({
  viewportWidth,
  requestedSidebarWidth,
  contentMinimumWidth,
}: Record<"viewportWidth" | "requestedSidebarWidth" | "contentMinimumWidth", number>): boolean {
  const sidebarWidth = resolveDesktopSidebarWidth({ requestedWidth: requestedSidebarWidth, viewportWidth });
  return viewportWidth - sidebarWidth >= contentMinimumWidth;
}
