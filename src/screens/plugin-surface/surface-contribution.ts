/*
 * Looks up what a plugin address names, and which hosts offer the same contribution. Both go by
 * kind: a sidebar address is matched against the sidebar items, a surface address against the
 * surfaces. A miss gives null or an empty list.
 */
import type { PluginContributionIdentity } from "@/navigation/plugin-routes";
import type { PluginSidebarItem, PluginSurface } from "@/plugins/records/contributions";
import type { InstalledPlugin } from "@/plugins/records/installed-plugin";

type Contributions = Pick<InstalledPlugin, "sidebarItems" | "surfaces">;

/** What of a plugin's an address names. */
export function resolvePluginSurfaceContribution(
  { sidebarItems, surfaces }: Contributions,
  identity: PluginContributionIdentity | null,
): { sidebarItem: PluginSidebarItem | null; surface: PluginSurface | null } {
  const isSidebar = identity?.kind === "sidebar";
  const sidebarItem = (isSidebar && sidebarItems.find(({ id }) => id === identity.id)) || null;
  // An item points on to its surface by id: the sidebar address "a" finds item "a", and if that
  // names "main", surface "main" is the result. Without an item or an identity this is undefined
  // and matches nothing.
  const surfaceId = isSidebar ? sidebarItem?.surface : identity?.id;
  return { sidebarItem, surface: surfaces.find(({ id }) => id === surfaceId) ?? null };
}

/** The hosts that have the same to offer. */
export function getPluginSurfaceContributionServerIds(
  plugins: readonly (Contributions & Pick<InstalledPlugin, "id" | "serverId">)[],
  pluginId: string,
  { kind, id }: PluginContributionIdentity,
): string[] {
  return plugins
    .filter((plugin) => plugin.id === pluginId)
    .filter((plugin) => (kind === "sidebar" ? plugin.sidebarItems : plugin.surfaces).some((each) => each.id === id))
    .map(({ serverId }) => serverId);
}
