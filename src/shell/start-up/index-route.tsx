/*
 * Gathers what is known of the hosts, the daemon and the last workspace, and lets
 * resolveStartupRoute make one decision out of it: redirect or keep the splash. Each hook redraws
 * the component when its answer changes, so the decision is made again until an address comes out.
 */
import { Redirect, usePathname } from "expo-router";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { useHostRegistryStatus, useHosts, useIsLookingForHosts } from "@/host-runtime/use-hosts";
import {
  useIsLastWorkspaceSelectionHydrated,
  useLastWorkspaceSelection,
} from "@/replica/opening-workspaces/last-workspace";
import { useHasHydratedWorkspaces, useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { useEarliestOnlineHostServerId, useHostRuntimeBootstrapState } from "./bootstrap-provider";
import { resolveStartupRoute, resolveWorkspaceSelectionStatus } from "./startup-decisions";
import { StartupSplashScreen } from "./startup-splash-screen";

/** Where the app lands, until it knows where to begin. */
export function Index() {
  const pathname = usePathname();
  const bootstrapState = useHostRuntimeBootstrapState();
  const workspaceSelection = useLastWorkspaceSelection();
  // With no remembered workspace both lookups get undefined, yet they have to be called all the
  // same.
  const hasHydratedWorkspaces = useHasHydratedWorkspaces(workspaceSelection?.serverId);
  const workspaceExists = useWorkspaceExists(workspaceSelection?.serverId, workspaceSelection?.workspaceId);
  // The desktop shell's own daemon is registered a moment after it has started.
  const isLookingForHosts = useIsLookingForHosts() || isDesktopShellRuntime();
  // Some of the values below are hooks called in place. They must stay unconditional and above the
  // early return, or their order would differ between drawings.
  const resolution = resolveStartupRoute({
    route: { kind: "index", pathname },
    startupBlocker: bootstrapState.startupBlocker,
    hasGivenUpWaitingForHost: bootstrapState.hasGivenUpWaitingForHost,
    hostRegistryStatus: useHostRegistryStatus(),
    hosts: useHosts(),
    isLookingForHosts,
    anyOnlineHostServerId: useEarliestOnlineHostServerId(),
    isWorkspaceSelectionLoaded: useIsLastWorkspaceSelectionHydrated(),
    workspaceSelection,
    workspaceSelectionStatus: resolveWorkspaceSelectionStatus({ hasHydratedWorkspaces, workspaceExists }),
  });
  if (resolution.kind === "redirect") return <Redirect href={resolution.href} />;
  // Only the desktop shell hands its state to the splash; elsewhere false is spread, which adds no
  // prop.
  return <StartupSplashScreen {...(isDesktopShellRuntime() && { bootstrapState })} />;
}
