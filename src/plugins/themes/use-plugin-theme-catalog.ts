import { useHostFeatureMap } from "@/session/host-features";
import { collectPluginThemes, type ContributedTheme } from "@/ui/theme/plugin-themes";
import { useStableValue } from "@/ui/use-stable-value";
import { getPreferredPluginContributionHost, rememberPluginContributionHost } from "../registry/preferred-hosts";
import { useInstalledPlugins } from "../registry/use-installed-plugins";

/** The themes of all plugins. The same list while none of them changes, since another one has the whole app drawn anew. */
export function usePluginThemeCatalog(): readonly ContributedTheme[] {
  const plugins = useInstalledPlugins();
  const serverIds = [...new Set(plugins.map(({ serverId }) => serverId))];
  const support = useHostFeatureMap(serverIds, "pluginThemes");
  const supported = new Set(serverIds.filter((serverId) => support.get(serverId)));
  return useStableValue(collectPluginThemes(plugins, supported, getPreferredPluginContributionHost));
}

/** From now on the theme comes from this host, where several have it. */
export function rememberPluginThemeHost({ id, serverId }: ContributedTheme): void {
  rememberPluginContributionHost(id, serverId);
}
