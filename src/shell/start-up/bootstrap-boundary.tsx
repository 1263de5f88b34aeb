import type { ReactNode } from "react";
import { useHostRegistryStatus, useHosts, useIsLookingForHosts } from "@/host-runtime/use-hosts";
import { useHostRouteServerId } from "../host-routes/host-route-context";
import { useHostRuntimeBootstrapState } from "./bootstrap-provider";
import { StartupSplashScreen } from "./startup-splash-screen";

/**
 * Its children can rely on the saved hosts, on the one that their address names, and on nothing that still keeps the
 * app from starting.
 */
export function HostRouteBootstrapBoundary({ children }: { children: ReactNode }) {
  const bootstrapState = useHostRuntimeBootstrapState();
  const isStarted = useHostRegistryStatus() !== "loading" && bootstrapState.startupBlocker.kind === "none";
  const routeServerId = useHostRouteServerId();
  const isHostSaved = useHosts().some(({ serverId }) => serverId === routeServerId);
  const isHostAwaited = useIsLookingForHosts() && routeServerId !== null && !isHostSaved;
  return isStarted && !isHostAwaited ? children : <StartupSplashScreen bootstrapState={bootstrapState} />;
}
