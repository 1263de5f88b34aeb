import type { ReactNode } from "react";
import { useHostRegistryStatus } from "@/host-runtime/use-hosts";
import { useHostRuntimeBootstrapState } from "./bootstrap-provider";
import { StartupSplashScreen } from "./startup-splash-screen";

/** Its children can rely on the saved hosts, and on nothing that still keeps the app from starting. */
export function HostRouteBootstrapBoundary({ children }: { children: ReactNode }) {
  const bootstrapState = useHostRuntimeBootstrapState();
  const isReady = useHostRegistryStatus() !== "loading" && bootstrapState.startupBlocker.kind === "none";
  return isReady ? children : <StartupSplashScreen bootstrapState={bootstrapState} />;
}
