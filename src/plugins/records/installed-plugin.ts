import type { QueryClient } from "@tanstack/react-query";
import type { PluginRequirements } from "@/protocol/plugin-records";
import type { PluginContributions } from "./contributions";

/**
 * One plugin that runs for one host. It stays the same object while what it contributes changes: what is drawn from it
 * must depend on its lists, since React keeps what it drew from an object that is still the same.
 */
export interface InstalledPlugin extends PluginContributions {
  readonly id: string;
  readonly serverId: string;
  readonly clientBundle: string;
  readonly requirements: PluginRequirements | undefined;
  /** Aborted when the plugin stops. Everything that it holds ends with it. */
  readonly lifetime: AbortController;
  /** The plugin's own cache, apart from the app's. What the plugin draws runs in it. */
  readonly queryClient: QueryClient;
  /** Stops the plugin's code. The registry alone calls it. */
  cleanup: () => Promise<void>;
}

/** Names a plugin on a host. */
export function buildPluginKey(serverId: string, pluginId: string): string {
  return `${serverId}/${pluginId}`;
}
