import { useGlobalSearchParams, usePathname } from "expo-router";
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { keyValueStore } from "@/device/key-value-store";
import { buildHostWorkspaceRoute } from "@/navigation/host-routes";
import { navigateToHostWorkspaceRoute } from "@/navigation/navigate-to-workspace-route";
import { stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit } from "@/navigation/workspace-address";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { sessionStore } from "@/session/session-store";
import {
  LAST_WORKSPACE_SELECTION_STORAGE_KEY as key,
  createLastWorkspaceSelectionStore,
  type LastWorkspaceSelection,
} from "./last-workspace-selection";
import {
  navigateWith,
  parseActiveWorkspaceSelection,
  prepareTabWith,
  type WorkspaceNavigationDeps,
  type WorkspaceNavigationInput,
  type WorkspaceRoute,
} from "./workspace-navigation";

const lastWorkspace = createLastWorkspaceSelectionStore({
  read: () => keyValueStore.getItem(key),
  write: (text) => keyValueStore.setItem(key, text),
  clear: () => keyValueStore.removeItem(key),
});

export const hydrateLastWorkspaceSelection = lastWorkspace.hydrate;
export const getLastWorkspaceSelection = lastWorkspace.getSelection;

export function useLastWorkspaceSelection(): LastWorkspaceSelection | null {
  return useSyncExternalStore(lastWorkspace.subscribe, lastWorkspace.getSelection);
}

export function useIsLastWorkspaceSelectionHydrated(): boolean {
  return useSyncExternalStore(lastWorkspace.subscribe, lastWorkspace.isHydrated);
}

/** The workspace on screen, which is remembered as the last one. */
export function useActiveWorkspaceSelection(): LastWorkspaceSelection | null {
  const pathname = usePathname();
  const { serverId, workspaceId } = useGlobalSearchParams<{ serverId?: string; workspaceId?: string }>();
  const selection = useMemo(
    () => parseActiveWorkspaceSelection({ pathname, params: { serverId, workspaceId } }),
    [pathname, serverId, workspaceId],
  );
  useEffect(() => {
    if (selection) lastWorkspace.remember(selection);
  }, [selection]);
  return selection;
}

const openTab: WorkspaceNavigationDeps["openTab"] = (request) => getWorkspaceLayoutStore().getState().openTab(request);

export function prepareWorkspaceTab(input: Parameters<typeof prepareTabWith>[0]): void {
  prepareTabWith(input, { openTab });
}

function navigateToRoute(route: WorkspaceRoute): void {
  navigateToHostWorkspaceRoute(route);
  stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit();
}

export function navigateToWorkspace(input: WorkspaceNavigationInput) {
  return navigateWith(input, {
    openTab,
    isWorkspaceLayoutHydrated: () => getWorkspaceLayoutStore().kept?.isReady() ?? true,
    getSessionWorkspaces: (serverId) => sessionStore.getState().sessions.get(serverId)?.workspaces,
    getSessionAgents: (serverId) => sessionStore.getState().sessions.get(serverId)?.agents.values() ?? [],
    rememberLastWorkspace: lastWorkspace.remember,
    navigateToRoute,
  });
}

/** Back to where the person was: the workspace is as they left it, even if one of its agents waits for them by now. */
export function navigateToLastWorkspace(): boolean {
  const selection = lastWorkspace.getSelection();
  if (selection) navigateToRoute(buildHostWorkspaceRoute(selection.serverId, selection.workspaceId));
  return selection !== null;
}
