/*
 * Supplies components with the launch catalog of one host, joining the launcher from context with
 * that host's plugins and terminal profiles. The catalog is built anew on each render, so its
 * items are new objects each time.
 */
import { router } from "expo-router";
import { createContext, use } from "react";
import { useTranslation } from "react-i18next";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { buildSettingsHostSectionRoute } from "@/navigation/settings-routes";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import type { PanelHost } from "@/session/workspace-tabs/panel-hosts";
import { resolveTerminalProfiles } from "../terminal-profiles/terminal-profiles";
import {
  buildWorkspaceTabLaunchCatalog,
  type NewTabLauncherValue,
  type WorkspaceTabLaunchGroup,
  type WorkspaceTabLaunchPurpose,
} from "./launch-catalog";

/**
 * Null stands for a missing provider, which the hook below turns into an error instead of an empty
 * menu.
 */
const LauncherContext = createContext<NewTabLauncherValue | null>(null);
export const NewTabLauncherProvider = LauncherContext.Provider;

interface CatalogPlace {
  serverId: string;
  purpose: WorkspaceTabLaunchPurpose;
  host: PanelHost;
}

export function useWorkspaceTabLaunchCatalog({ serverId, purpose, host }: CatalogPlace): WorkspaceTabLaunchGroup[] {
  const launcher = use(LauncherContext);
  if (!launcher) throw new Error("NewTabLauncherProvider is required");
  const { t } = useTranslation();
  const { config } = useDaemonConfig(serverId);
  // The list can hold plugins of several hosts; those of another must not be offered here.
  const plugins = useInstalledPlugins().filter((plugin) => plugin.serverId === serverId);
  return buildWorkspaceTabLaunchCatalog({
    t,
    launcher,
    purpose,
    host,
    plugins,
    profiles: resolveTerminalProfiles(config?.terminalProfiles),
    // Leads to the terminals section in the settings of this same host.
    editProfiles: () => router.push(buildSettingsHostSectionRoute(serverId, "terminals")),
  });
}
