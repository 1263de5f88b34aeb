import type { InstalledPlugin } from "@/plugins/records/installed-plugin";
import { pluginRegistry } from "@/plugins/registry/plugin-registry";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import type { SidebarNavItem as SidebarNavPreference } from "@/ui/settings/client-settings";
import { updateSettings, useAppSettings } from "@/ui/settings/use-app-settings";
import { useSteadyWhileAiming } from "../model/aim";
import { builtinNavItems } from "./builtin-nav-items";
import { listPluginNavItems } from "./plugin-nav-items";
import { moveSidebarNavItem, resolveSidebarNavItems, setSidebarNavItemVisible } from "./nav-items";

type Edit = (
  items: readonly SidebarNavPreference[],
  previous: readonly SidebarNavPreference[],
) => SidebarNavPreference[];

const listItems = (plugins: readonly InstalledPlugin[]) => [...builtinNavItems, ...listPluginNavItems(plugins)];

/** Works on what is stored at that moment, so that two quick edits both count. */
function edit(change: Edit): void {
  const items = listItems(pluginRegistry.getSnapshot());
  void updateSettings(({ sidebarNavItems }) => ({
    sidebarNavItems: change(resolveSidebarNavItems(items, sidebarNavItems), sidebarNavItems),
  }));
}

const setVisible = (key: string, visible: boolean) =>
  edit((items, previous) => setSidebarNavItemVisible(items, { key, visible }, previous));
const move = (key: string, direction: "up" | "down") =>
  edit((items, previous) => moveSidebarNavItem(items, { key, direction }, previous));

/** What stands above the list of workspaces, the hidden items too, and how to change it. */
export function useSidebarNavItems() {
  const { settings } = useAppSettings();
  // Plugins come a moment after the workspaces below them.
  const items = listItems(useSteadyWhileAiming(useInstalledPlugins()));
  return { items: resolveSidebarNavItems(items, settings.sidebarNavItems), setVisible, move };
}
