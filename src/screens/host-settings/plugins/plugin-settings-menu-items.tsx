/*
 * Gives one menu entry for each settings screen of an installed plugin, and each entry navigates
 * to that screen's route.
 */
import { router } from "expo-router";
import { buildPluginSettingsRoute } from "@/navigation/plugin-routes";
import { useInstalledPlugin } from "@/plugins/registry/use-installed-plugins";
import { useHostFeature } from "@/session/host-features";
import { DropdownMenuItem } from "@/ui/menu/dropdown-menu";

interface Props {
  serverId: string;
  pluginId: string;
  disabled: boolean;
}

/** Leads to the settings that a plugin brings; nothing while it does not run. */
export function PluginSettingsMenuItems({ serverId, pluginId, disabled }: Props) {
  // Falls back to an empty list, so a plugin that is not installed in the app adds no entries and
  // the menu needs no check of its own.
  const screens = useInstalledPlugin(serverId, pluginId)?.settingsScreens ?? [];
  const isSupported = useHostFeature(serverId, "pluginSettings");
  if (!isSupported) return null;
  return screens.map(({ id, title }) => (
    <DropdownMenuItem
      key={id}
      disabled={disabled}
      onSelect={() => router.push(buildPluginSettingsRoute(serverId, pluginId, id))}
    >
      {title}
    </DropdownMenuItem>
  ));
}
