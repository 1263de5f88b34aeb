/*
 * Guards everything under a host's address. The id from the address is judged together with the
 * start-up blocker, the registry status, the saved hosts and the search for hosts; the outcome is
 * either a redirect or the stack of screens, which read the same id from the context.
 */
import { Redirect, Stack, useLocalSearchParams } from "expo-router";
import { useHostRegistryStatus, useHosts, useIsLookingForHosts } from "@/host-runtime/use-hosts";
import { useHostRuntimeBootstrapState } from "../start-up/bootstrap-provider";
import { resolveStartupRoute } from "../start-up/startup-decisions";
import { ThemedStack } from "../themed-stack";
import { HostRouteProvider } from "./host-route-context";

/** All screens of one host. A host that is not saved has none. */
export function HostRouteLayout() {
  const { serverId: param } = useLocalSearchParams<{ serverId?: string }>();
  // A repeated parameter arrives as an array; like "" it becomes null, so there is one form of "no
  // host".
  const serverId = typeof param === "string" && param ? param : null;
  const resolution = resolveStartupRoute({
    route: { kind: "host", serverId },
    startupBlocker: useHostRuntimeBootstrapState().startupBlocker,
    hostRegistryStatus: useHostRegistryStatus(),
    hosts: useHosts(),
    isLookingForHosts: useIsLookingForHosts(),
  });
  // Comes after the hooks above, whose order must not change between renders.
  if (resolution.kind === "redirect") return <Redirect href={resolution.href} />;
  return (
    <HostRouteProvider value={serverId}>
      <ThemedStack>
        <Stack.Screen name="index" />
        <Stack.Screen name="workspace/[workspaceId]/index" dangerouslySingular />
        <Stack.Screen name="agent/[agentId]" options={{ gestureEnabled: false }} />
        <Stack.Screen name="sessions" />
        <Stack.Screen name="open-project" />
        <Stack.Screen name="settings" />
        <Stack.Screen name="plugin/[pluginId]/[surfaceId]" />
        <Stack.Screen name="plugin/[pluginId]/[contributionKind]/[contributionId]" />
      </ThemedStack>
    </HostRouteProvider>
  );
}
