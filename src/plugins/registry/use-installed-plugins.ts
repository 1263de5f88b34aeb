/*
 * Lets components follow the plugin registry, narrowed by host or plugin where needed.
 */
import { useSyncExternalStore } from "react";
import type { InstalledPlugin } from "../records/installed-plugin";
import { pluginRegistry } from "./plugin-registry";

/** The plugins of all hosts. */
export function useInstalledPlugins(): readonly InstalledPlugin[] {
  return useSyncExternalStore(pluginRegistry.subscribe, pluginRegistry.getSnapshot, pluginRegistry.getSnapshot);
}

/**
 * A publish brings a new snapshot list, so the component renders again even when it finds the same
 * plugin object, whose lists may have changed.
 */
export function useInstalledPlugin(serverId: string, pluginId: string): InstalledPlugin | null {
  return useInstalledPlugins().find((plugin) => plugin.serverId === serverId && plugin.id === pluginId) ?? null;
}

/** The same plugin on all hosts that run it. */
export function usePluginInstallations(pluginId: string): readonly InstalledPlugin[] {
  return useInstalledPlugins().filter(({ id }) => id === pluginId);
}
