import type { DaemonClient } from "@/client/daemon-client";
import type { InstalledPlugin } from "../records/installed-plugin";
import { createPluginSurfaceRuntime, type PluginSurfaceRuntime } from "./surface-runtime";

/** Gives one call into a plugin a runtime of its own, which ends with it. Fails as the call does. */
export async function withPluginRuntime(
  client: DaemonClient | null | undefined,
  plugin: InstalledPlugin,
  run: (runtime: PluginSurfaceRuntime) => unknown,
): Promise<void> {
  const runtime = createPluginSurfaceRuntime(client, plugin);
  if (!runtime) throw new Error("Plugin host is offline");
  try {
    await run(runtime);
  } finally {
    // What the call did holds, whether its subscriptions can be released or not.
    await runtime.ruvak
      .dispose()
      .catch((error: unknown) => console.warn(`[Plugins] Action cleanup failed for ${plugin.id}`, error));
  }
}
