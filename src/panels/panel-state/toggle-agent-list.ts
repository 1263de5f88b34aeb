import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { getPanelStore } from "./panel-store";

/** Focus mode hides the sidebars of a workspace. */
export function isWorkspaceFocusModeEnabled(pathname: string): boolean {
  return getPanelStore().getState().desktop.focusModeEnabled && parseHostWorkspaceRouteFromPathname(pathname) !== null;
}

/**
 * Shows the list of agents, or puts it away. Focus mode hides the list even if it is open; there this always shows it,
 * and ends focus mode.
 */
export function toggleAgentList({ pathname, isCompact }: { pathname: string; isCompact: boolean }): void {
  const panels = getPanelStore().getState();
  if (isCompact || !isWorkspaceFocusModeEnabled(pathname)) return panels.toggleAgentListForLayout(isCompact);
  panels.openDesktopAgentList();
  panels.exitFocusMode();
}
