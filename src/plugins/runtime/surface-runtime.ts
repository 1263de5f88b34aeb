import { useMemo, useSyncExternalStore } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import { createRuvakApi, type RuvakApi } from "@/client/plugin-api/ruvak-api";
import type { InvokePluginRpc } from "@/protocol/plugin-rpc";
import type { InstalledPlugin } from "../records/installed-plugin";

/** What one place where a plugin is at work holds of its host. */
export interface PluginSurfaceRuntime {
  ruvak: RuvakApi;
  invoke: InvokePluginRpc;
}

/** Null without a client, and for a plugin that has stopped. */
export function createPluginSurfaceRuntime(
  client: DaemonClient | null | undefined,
  { id, lifetime }: InstalledPlugin,
): PluginSurfaceRuntime | null {
  if (!client || lifetime.signal.aborted) return null;
  return {
    ruvak: createRuvakApi(client, { signal: lifetime.signal }),
    invoke: (method, input) => client.invokePluginRpc(id, method, input),
  };
}

/** A runtime that begins with its subscriber, and ends with it. */
function holdRuntime(client: DaemonClient, plugin: InstalledPlugin) {
  let runtime: PluginSurfaceRuntime | null = null;
  return {
    read: () => runtime,
    subscribe: () => {
      const started = createPluginSurfaceRuntime(client, plugin);
      runtime = started;
      return () => {
        if (runtime === started) runtime = null;
        started?.ruvak
          .dispose()
          .catch((error: unknown) => console.warn(`[Plugins] Surface cleanup failed for ${plugin.id}`, error));
      };
    },
  };
}

const nobody = { read: () => null, subscribe: () => () => {} };

/** A runtime for as long as the component is on screen. Null while it is drawn for the first time. */
export function usePluginSurfaceRuntime(
  client: DaemonClient | null,
  plugin: InstalledPlugin | null,
): PluginSurfaceRuntime | null {
  // React subscribes anew, and so ends the old runtime, when this is another record.
  const held = useMemo(() => (client && plugin ? holdRuntime(client, plugin) : nobody), [client, plugin]);
  return useSyncExternalStore(held.subscribe, held.read, held.read);
}
