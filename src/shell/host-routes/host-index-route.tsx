/*
 * Decides where the bare address of a host leads. The remembered selection, whether it has been
 * loaded and what is known of its workspace are read by hooks; the splash screen stays until there
 * is a host and a loaded selection, and then a redirect leaves this route.
 */
import { Redirect } from "expo-router";
import {
  useIsLastWorkspaceSelectionHydrated,
  useLastWorkspaceSelection,
} from "@/replica/opening-workspaces/last-workspace";
import { useHasHydratedWorkspaces, useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { resolveHostIndexRoute, resolveWorkspaceSelectionStatus } from "../start-up/startup-decisions";
import { StartupSplashScreen } from "../start-up/startup-splash-screen";
import { useHostRouteServerId } from "./host-route-context";

/** Goes on to the workspace that was last open on this host. */
export function HostIndexRoute() {
  const serverId = useHostRouteServerId();
  const workspaceSelection = useLastWorkspaceSelection();
  const isLoaded = useIsLastWorkspaceSelectionHydrated();
  const isOwn = workspaceSelection !== null && workspaceSelection.serverId === serverId;
  const hasHydratedWorkspaces = useHasHydratedWorkspaces(serverId);
  // Hooks must run in each render, so a selection of another host is passed as null instead of
  // being skipped. Otherwise host "a" could be asked about a workspace of "b".
  const workspaceExists = useWorkspaceExists(serverId, isOwn ? workspaceSelection.workspaceId : null);
  if (!serverId || !isLoaded) return <StartupSplashScreen />;
  const workspaceSelectionStatus = resolveWorkspaceSelectionStatus({ hasHydratedWorkspaces, workspaceExists });
  return <Redirect href={resolveHostIndexRoute({ serverId, workspaceSelection, workspaceSelectionStatus })} />;
}
