import { buildHostRootRoute } from "./host-routes";

/** What of a plugin fills a screen: a surface itself, or the sidebar's item that opens one. */
export interface PluginContributionIdentity {
  kind: "sidebar" | "surface";
  id: string;
}

export function buildPluginSurfaceRoute(serverId: string, pluginId: string, { kind, id }: PluginContributionIdentity) {
  return `${buildHostRootRoute(serverId)}/plugin/${encodeURIComponent(pluginId)}/${kind}/${encodeURIComponent(id)}` as const;
}

/** For addresses of the time when only the sidebar opened surfaces. */
export function buildLegacyPluginSurfaceRedirectRoute(serverId: string, pluginId: string, surfaceId: string) {
  return buildPluginSurfaceRoute(serverId, pluginId, { kind: "surface", id: surfaceId });
}

export function buildPluginSettingsRoute(serverId: string, pluginId: string, screenId: string) {
  const params = { serverId, pluginId, screenId };
  return { pathname: "/settings/hosts/[serverId]/plugins/[pluginId]/[screenId]", params } as const;
}
