import { QueryClient } from "@tanstack/react-query";
import { firstOfEach } from "@/base/first-of-each";
import { Listeners } from "@/base/listeners";
import type { DaemonClient } from "@/client/daemon-client";
import type { PluginCatalogEntry } from "@/protocol/plugin-records";
import { createPluginContributions } from "../records/contributions";
import { buildPluginKey, type InstalledPlugin } from "../records/installed-plugin";

/** Runs bundles. It is large, so it comes with the first host that has plugins. */
export interface PluginEngine {
  /** Throws when the plugin asks for another version of the app. */
  assertCompatible: (entry: PluginCatalogEntry) => void;
  /** Fills the plugin with what it contributes. Throws when its code fails, and then nothing of it is left. */
  start: (plugin: InstalledPlugin, client: DaemonClient, onChange: () => void) => void;
}

export interface InstallCatalogOptions {
  client: DaemonClient;
  /** Null where the catalog has no bundle for it to run. */
  engine: PluginEngine | null;
  /** Runs anew even when nothing of it has changed. */
  replacePluginId?: string;
}

/** The plugins that run in the app, for each connected host. */
export class PluginRegistry {
  readonly #byHost = new Map<string, readonly InstalledPlugin[]>();
  readonly #listeners = new Listeners();
  readonly #disposed = new WeakSet<InstalledPlugin>();
  readonly #evaluationErrors = new Map<string, string>();
  #snapshot: readonly InstalledPlugin[] = [];

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);

  /** All plugins of all hosts, in a lasting order. A new list after every change. */
  readonly getSnapshot = (): readonly InstalledPlugin[] => this.#snapshot;

  /** Why the plugin does not run. */
  getEvaluationError(serverId: string, pluginId: string): string | undefined {
    return this.#evaluationErrors.get(buildPluginKey(serverId, pluginId));
  }

  /** The host runs exactly these from now on. Those of which nothing has changed go on as they are. */
  installCatalog(
    serverId: string,
    entries: readonly PluginCatalogEntry[],
    { client, engine, replacePluginId }: InstallCatalogOptions,
  ): void {
    // Two plugins with one id would make entries of the command center that are there twice, which it refuses.
    const catalog = firstOfEach(entries, ({ id }) => id);
    const current = this.#byHost.get(serverId) ?? [];
    const kept = catalog.flatMap(
      (entry) => current.find((plugin) => entry.id !== replacePluginId && isOf(entry, plugin)) ?? [],
    );
    const stale = current.filter((plugin) => !kept.includes(plugin));
    if (stale.length > 0) {
      // Nothing of them may be on screen any more when their cleanup starts.
      this.#byHost.set(serverId, kept);
      this.publish();
      for (const plugin of stale) this.dispose(plugin);
    }
    const installed = catalog.flatMap((entry) => {
      if (!entry.clientBundle || !engine) return [];
      const key = buildPluginKey(serverId, entry.id);
      try {
        engine.assertCompatible(entry);
        let plugin = kept.find(({ id }) => id === entry.id);
        if (!plugin) {
          plugin = createInstallation(serverId, entry);
          engine.start(plugin, client, () => this.publish());
        }
        this.#evaluationErrors.delete(key);
        return plugin;
      } catch (error) {
        this.#evaluationErrors.set(key, error instanceof Error ? error.message : String(error));
        console.warn(`[Plugins] Failed to evaluate ${key}`, error);
        return [];
      }
    });
    const ids = new Set(catalog.map(({ id }) => buildPluginKey(serverId, id)));
    this.#forgetErrors(serverId, (key) => !ids.has(key));
    this.#byHost.set(serverId, installed);
    this.publish();
  }

  removeHost(serverId: string): void {
    const plugins = this.#byHost.get(serverId);
    if (!plugins) return;
    this.#byHost.delete(serverId);
    for (const plugin of plugins) this.dispose(plugin);
    this.#forgetErrors(serverId, () => true);
    this.publish();
  }

  /** Stops the plugin; a second time does nothing. Never fails. */
  dispose(plugin: InstalledPlugin): void {
    if (this.#disposed.has(plugin)) return;
    this.#disposed.add(plugin);
    plugin.lifetime.abort();
    plugin.queryClient.clear();
    const key = buildPluginKey(plugin.serverId, plugin.id);
    new Promise((resolve) => resolve(plugin.cleanup())).catch((error: unknown) =>
      console.warn(`[Plugins] Cleanup failed for ${key}`, error),
    );
  }

  publish(): void {
    this.#snapshot = [...this.#byHost.values()]
      .flat()
      .map((plugin) => ({ key: buildPluginKey(plugin.serverId, plugin.id), plugin }))
      .toSorted((one, other) => one.key.localeCompare(other.key))
      .map(({ plugin }) => plugin);
    this.#listeners.call();
  }

  #forgetErrors(serverId: string, isForgotten: (key: string) => boolean): void {
    for (const key of this.#evaluationErrors.keys()) {
      if (key.startsWith(buildPluginKey(serverId, "")) && isForgotten(key)) this.#evaluationErrors.delete(key);
    }
  }
}

function isOf({ id, clientBundle, requirements }: PluginCatalogEntry, plugin: InstalledPlugin): boolean {
  return id === plugin.id && clientBundle === plugin.clientBundle && requirements?.ruvak === plugin.requirements?.ruvak;
}

function createInstallation(serverId: string, { id, clientBundle, requirements }: PluginCatalogEntry): InstalledPlugin {
  return {
    id,
    serverId,
    clientBundle,
    requirements,
    lifetime: new AbortController(),
    // Without retries, a plugin's failure shows at once. Hosts can be reached without internet, too.
    queryClient: new QueryClient({
      defaultOptions: { queries: { retry: false, networkMode: "always" }, mutations: { networkMode: "always" } },
    }),
    cleanup: async () => {},
    ...createPluginContributions(),
  };
}

/** The instance that the app uses. */
export const pluginRegistry = new PluginRegistry();
