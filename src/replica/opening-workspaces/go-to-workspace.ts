/*
 * Connects workspace navigation to the live stores and the router. Stores are read at the moment
 * of each call, so a navigation decides by the state of that moment. Opening a workspace may also
 * open a tab and remembers the selection, whereas going back to the last one only changes the
 * route.
 */
import { buildHostWorkspaceRoute } from "@/navigation/host-routes";
import { navigateToHostWorkspaceRoute } from "@/navigation/navigate-to-workspace-route";
import { stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit } from "@/navigation/workspace-address";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { sessionStore } from "@/session/session-store";
import { getLastWorkspaceSelection, rememberLastWorkspace } from "./last-workspace";
import type { LastWorkspaceSelection } from "./last-workspace-selection";
import {
  navigateWith,
  prepareTabWith,
  type WorkspaceNavigationDeps,
  type WorkspaceNavigationInput,
  type WorkspaceRoute,
} from "./workspace-navigation";

const openTab: WorkspaceNavigationDeps["openTab"] = (request) => getWorkspaceLayoutStore().getState().openTab(request);

export function prepareWorkspaceTab(input: Parameters<typeof prepareTabWith>[0]): void {
  prepareTabWith(input, { openTab });
}

function navigateToRoute(route: WorkspaceRoute): void {
  // The route changes first; the clean-up of the browser's address is meant to follow its commit.
  navigateToHostWorkspaceRoute(route);
  stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit();
}

export function navigateToWorkspace(input: WorkspaceNavigationInput) {
  return navigateWith(input, {
    openTab,
    // A layout store without kept layouts has nothing to wait for and counts as read.
    isWorkspaceLayoutHydrated: () => getWorkspaceLayoutStore().kept?.isReady() ?? true,
    getSessionWorkspaces: (serverId) => sessionStore.getState().sessions.get(serverId)?.workspaces,
    getSessionAgents: (serverId) => sessionStore.getState().sessions.get(serverId)?.agents.values() ?? [],
    rememberLastWorkspace,
    navigateToRoute,
  });
}

/** Waits for the tabs that are kept: the terminal's joins them. */
export async function navigateToTerminal(place: LastWorkspaceSelection & { terminalId: string }): Promise<void> {
  const { terminalId, ...workspace } = place;
  // A terminal target is not deferred by navigateWith, so its tab would open at once, even into a
  // layout that is still unread.
  await getWorkspaceLayoutStore().kept?.ready;
  navigateToWorkspace({ ...workspace, target: { kind: "terminal", terminalId } });
}

/** Back to where the person was: the workspace is as they left it, even if one of its agents waits for them by now. */
export function navigateToLastWorkspace(): boolean {
  const selection = getLastWorkspaceSelection();
  // Skips navigateWith, which without a target would open the tab of a waiting agent. The result
  // false lets the caller go elsewhere.
  if (selection) navigateToRoute(buildHostWorkspaceRoute(selection.serverId, selection.workspaceId));
  return selection !== null;
}
