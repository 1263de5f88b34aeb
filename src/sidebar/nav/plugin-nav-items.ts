import type { InstalledPlugin } from "@/plugins/records/installed-plugin";

/** One item of a plugin's, on all hosts that have it. */
export interface PluginSidebarGroup {
  /** Under which the host that was chosen last is remembered. */
  key: string;
  pluginId: string;
  contributionId: string;
  title: string;
  icon: string;
  serverIds: readonly string[];
}

export interface PluginNavItem {
  /** Under which its place in the sidebar is stored. */
  key: string;
  group: PluginSidebarGroup;
}

/** Title and icon are those of the first host. */
export function listPluginNavItems(
  plugins: readonly Pick<InstalledPlugin, "id" | "serverId" | "sidebarItems">[],
): PluginNavItem[] {
  const groups = new Map<string, PluginSidebarGroup>();
  for (const { id: pluginId, serverId, sidebarItems } of plugins) {
    for (const { id: contributionId, title, icon } of sidebarItems) {
      const key = `${pluginId}/sidebar/${contributionId}`;
      const group = groups.get(key) ?? { key, pluginId, contributionId, title, icon, serverIds: [] };
      groups.set(key, { ...group, serverIds: [...group.serverIds, serverId] });
    }
  }
  return Array.from(groups.values(), (group) => ({ key: `plugin:${group.pluginId}:${group.contributionId}`, group }));
}
