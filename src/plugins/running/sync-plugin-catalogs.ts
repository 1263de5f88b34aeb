/*
 * Keeps the plugin registry in step with the connected hosts. Each host gets a status listener
 * that starts a run once the host is connected and supports plugins, and otherwise clears the host
 * from the registry. A run loads the catalog on the snapshot and on each catalog event, one load
 * after another, and fetches the engine only when some plugin has a client bundle. Settings events
 * leave the registry alone and only invalidate one query.
 */
import { waitForFirstScreens } from "@/base/fetch-order";
import { createSerialQueue } from "@/base/serial-queue";
import type { DaemonClient } from "@/client/daemon-client";
import { hostWorks, type HostWithClient } from "@/host-runtime/session/host-work";
import { hostSupportsFeature } from "@/protocol/server-info";
import { loadPluginIcons } from "../icons/icon-set";
import { pluginSettingsKey } from "../kit/plugin-settings-key";
import { pluginRegistry, type PluginEngine } from "../registry/plugin-registry";
import { outliveErrors } from "./outlive-errors";

/** All of it comes with the first plugin: other hosts have no use for it. */
async function loadEngine(): Promise<PluginEngine> {
  await waitForFirstScreens();
  const [{ pluginEngine }] = await Promise.all([import("./plugin-engine"), loadPluginIcons()]);
  outliveErrors();
  return pluginEngine;
}

/** Runs the plugins of every host for as long as it is connected. */
export function syncPluginCatalogs(): () => void {
  return hostWorks.register(syncHost);
}

function syncHost({ serverId, client }: HostWithClient): () => void {
  let stopRun: (() => void) | undefined;
  const stopListening = client.subscribeConnectionStatus(({ status }) => {
    // Each status message ends the earlier run first, so two "connected" in a row do not leave two
    // runs for one host.
    stopRun?.();
    stopRun = undefined;
    if (status === "connected" && hostSupportsFeature(client.getLastServerInfoMessage(), "plugins"))
      stopRun = followCatalog(serverId, client);
    else pluginRegistry.removeHost(serverId);
  });
  return () => {
    stopListening();
    stopRun?.();
    // All that the host's plugins hold depends on this client.
    pluginRegistry.removeHost(serverId);
  };
}

function followCatalog(serverId: string, client: DaemonClient): () => void {
  const oneAfterAnother = createSerialQueue();
  // A load that has begun cannot be called off, so this is read after each wait. Without it, a
  // late catalog would put back the plugins that removeHost has just cleared.
  let isOver = false;

  async function load(replacePluginId?: string): Promise<void> {
    try {
      const plugins = await client.getPluginCatalog();
      // Without a client bundle the engine stays null and is never fetched, but the catalog is
      // installed all the same.
      const engine = !isOver && plugins.some(({ clientBundle }) => clientBundle) ? await loadEngine() : null;
      if (!isOver) pluginRegistry.installCatalog(serverId, plugins, { client, engine, replacePluginId });
    } catch (error) {
      if (!isOver) console.warn(`[Plugins] Failed to load catalog for ${serverId}`, error);
    }
  }

  const events = client.observeEvents(["status.plugin_catalog_changed", "status.plugin_settings_changed"]);
  events.subscribe({
    snapshot: () => void oneAfterAnother(() => load()),
    update(message) {
      if (message.type !== "status") return;
      const { status, pluginId, settingsId }: Record<string, unknown> = message.payload;
      if (typeof pluginId !== "string") return;
      if (status === "plugin_catalog_changed") void oneAfterAnother(() => load(pluginId));
      if (status !== "plugin_settings_changed" || typeof settingsId !== "string") return;
      // Two hosts can have a plugin with the same id, so both ids have to match. Nothing happens
      // when the plugin is not installed.
      const plugin = pluginRegistry.getSnapshot().find((each) => each.serverId === serverId && each.id === pluginId);
      void plugin?.queryClient.invalidateQueries({ queryKey: pluginSettingsKey(settingsId) });
    },
  });
  return () => {
    isOver = true;
    events.release().catch((error: unknown) => {
      // A host that is gone has nothing left to release.
      if (client.isConnected) console.warn("[Plugins] Failed to release catalog", error);
    });
  };
}
