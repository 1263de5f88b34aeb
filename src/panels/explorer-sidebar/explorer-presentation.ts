import { supportsDesktopPaneSplits } from "@/device/platform";

/** Over the screen, beside it, or as one of the workspace's panes. */
export type ExplorerSidebarPresentation = "overlay" | "dock" | "pane";

export interface ExplorerSidebarForm {
  isCompact: boolean;
  /** What the platform says when left out. */
  supportsPaneSplits?: boolean;
}

export function resolveExplorerSidebarPresentation({
  isCompact,
  supportsPaneSplits = supportsDesktopPaneSplits(),
}: ExplorerSidebarForm): ExplorerSidebarPresentation {
  if (isCompact) return "overlay";
  return supportsPaneSplits ? "pane" : "dock";
}
