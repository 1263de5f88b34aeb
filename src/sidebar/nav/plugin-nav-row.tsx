/*
 * Draws one plugin item as a compact sidebar row and chooses a host when it is pressed. The path
 * on screen serves twice: to tell whether the row is lit, and to find the host to prefer. Each
 * press also stores the chosen host, which the next press falls back on.
 */
import { router, usePathname } from "expo-router";
import { parseServerIdFromPathname } from "@/navigation/host-routes";
import { buildPluginSurfaceRoute } from "@/navigation/plugin-routes";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import { getPreferredPluginContributionHost, rememberPluginContributionHost } from "@/plugins/registry/preferred-hosts";
import type { PluginSidebarGroup } from "./plugin-nav-items";
import { SidebarHeaderRow } from "./sidebar-header-row";

interface Props {
  group: PluginSidebarGroup;
  onBeforeNavigate: (() => void) | undefined;
}

/** Leads to a plugin's page: that of the host on screen, or else of the one that was chosen last. */
export function PluginNavRow({ group, onBeforeNavigate }: Props) {
  const pathname = usePathname();
  const { key, pluginId, contributionId, title, icon, serverIds } = group;
  const routeOf = (serverId: string) =>
    buildPluginSurfaceRoute(serverId, pluginId, { kind: "sidebar", id: contributionId });
  // The router may have decoded its path.
  const isActive = serverIds.some((id) => [routeOf(id), decodeURIComponent(routeOf(id))].includes(pathname));

  function open() {
    const wanted = [parseServerIdFromPathname(pathname), getPreferredPluginContributionHost(key)];
    // A host that does not have this item is passed over. The first one is there to fall back on,
    // since `listPluginNavItems` makes a group only together with a host.
    const serverId = wanted.find((id) => id !== null && serverIds.includes(id)) ?? serverIds[0]!;
    rememberPluginContributionHost(key, serverId);
    onBeforeNavigate?.();
    router.push(routeOf(serverId));
  }
  return (
    <SidebarHeaderRow
      variant="compact"
      icon={resolvePluginIcon(icon)}
      label={title}
      isActive={isActive}
      testID={`plugin-sidebar-${pluginId}-${contributionId}`}
      onPress={open}
    />
  );
}
