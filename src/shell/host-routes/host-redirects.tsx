/*
 * Turns older host addresses into routes the app has now. The components draw no screen of their
 * own: each builds its target from the route builders, at most with the parameters of the address,
 * and hands it to a redirect. Two of them do so only inside the bootstrap boundary, which thus
 * decides when the redirect is mounted.
 */
import { Redirect, useLocalSearchParams } from "expo-router";
import { buildOpenProjectRoute, buildSessionsRoute } from "@/navigation/app-routes";
import { buildLegacyPluginSurfaceRedirectRoute } from "@/navigation/plugin-routes";
import { buildSettingsHostRoute, buildSettingsRoute } from "@/navigation/settings-routes";
import { HostRouteBootstrapBoundary } from "../start-up/bootstrap-boundary";
import { textOf } from "../text-of";

// Addresses that hosts had before the app had one screen for all of them.

export function HostOpenProjectRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <Redirect href={buildOpenProjectRoute()} />
    </HostRouteBootstrapBoundary>
  );
}

export function HostSessionsRoute() {
  return <Redirect href={buildSessionsRoute()} />;
}

export function LegacyHostSettingsRoute() {
  // An id that is blank, such as "  ", is trimmed to "" and leads to the general settings.
  const serverId = textOf(useLocalSearchParams()["serverId"]).trim();
  return (
    <HostRouteBootstrapBoundary>
      <Redirect href={serverId ? buildSettingsHostRoute(serverId) : buildSettingsRoute()} />
    </HostRouteBootstrapBoundary>
  );
}

export function LegacyPluginSurfaceRoute() {
  const { serverId, pluginId, surfaceId } = useLocalSearchParams();
  return (
    <Redirect href={buildLegacyPluginSurfaceRedirectRoute(textOf(serverId), textOf(pluginId), textOf(surfaceId))} />
  );
}
