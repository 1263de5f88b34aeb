/*
 * Decides whether a plugin fits the app's version, and starts its bundle. start does not check the
 * version itself, so assertCompatible has to run before it. A failed start is undone here and
 * thrown on to the registry, which records it.
 */
import satisfies from "semver/functions/satisfies";
import validRange from "semver/ranges/valid";
import { resolveAppVersion } from "@/device/app-version";
import type { PluginCatalogEntry } from "@/protocol/plugin-records";
import { buildPluginKey } from "../records/installed-plugin";
import type { PluginEngine } from "../registry/plugin-registry";
import { createPluginClientRuntime, type PluginClientRuntime } from "./client-runtime";
import { runPluginClientBundle } from "./run-bundle";

/** An app that does not know its version takes every plugin. */
export function assertPluginCompatibility(
  { requirements }: Pick<PluginCatalogEntry, "requirements">,
  appVersion: string | null,
): void {
  const range = requirements?.ruvak;
  if (range === undefined) return;
  // Comes before the look at the app's version, so an unreadable range is refused even when that
  // version is null.
  if (validRange(range) === null)
    throw new Error(`The plugin asks for a version of Ruvak that can't be read: ${range}`);
  // Without includePrerelease, 2.1.0-beta.1 would not satisfy >=2.0.0.
  if (appVersion !== null && !satisfies(appVersion, range, { includePrerelease: true }))
    throw new Error(`The plugin needs Ruvak ${range}, and this is ${appVersion}`);
}

export const pluginEngine: PluginEngine = {
  assertCompatible: (entry) => assertPluginCompatibility(entry, resolveAppVersion()),
  start(plugin, client, onChange) {
    let runtime: PluginClientRuntime | undefined;
    try {
      runtime = createPluginClientRuntime(plugin, client);
      const { ruvak } = runtime;
      const cleanUp = runPluginClientBundle(plugin, runtime, () => {
        // A plugin that has stopped is out of sight already.
        if (!plugin.lifetime.signal.aborted) onChange();
      });
      plugin.cleanup = async () => {
        // Waits for both, so that a failure of one neither cuts the other short nor hides its
        // reason.
        const results = await Promise.allSettled([ruvak.dispose(), cleanUp()]);
        const reasons = results.flatMap((result) => (result.status === "rejected" ? [result.reason as unknown] : []));
        if (reasons.length > 0) throw new AggregateError(reasons, "Plugin cleanup failed");
      };
    } catch (error) {
      // The registry does not dispose of a plugin whose start failed, so its lifetime ends here.
      // The runtime is undefined if creating it was what failed.
      plugin.lifetime.abort();
      runtime?.ruvak.dispose().catch((failure: unknown) => {
        console.warn(`[Plugins] API cleanup failed for ${buildPluginKey(plugin.serverId, plugin.id)}`, failure);
      });
      throw error;
    }
  },
};
