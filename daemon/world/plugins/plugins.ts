/*
 * Keeps one `Plugin` for each entry of the daemon's configuration, and lets callers list, call,
 * install, switch and remove them. The configuration leads: `install`, `setEnabled` and `remove`
 * only write it, and `#follow` then creates, drops and switches plugins to match. These three
 * share one queue, since each builds the new configuration from the present one and would
 * otherwise undo another's change. Where installed plugins came from is kept apart, in
 * `plugins/origins.json`.
 */
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import { Listeners } from "../../../src/base/listeners.ts";
import { newId } from "../../../src/base/random.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import {
  PluginListItemSchema,
  type PluginCatalogEntry,
  type PluginListItem,
  type PluginLogEntry,
} from "../../../src/protocol/plugin-records.ts";
import type { Agents } from "../agents/agents.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import { JsonFile } from "../json-file.ts";
import { fetchSource, type PluginOrder } from "./fetch-source.ts";
import type { Workspaces } from "../workspaces/workspaces.ts";
import type { HostSideRequest, HostSideWorkspace } from "./host-side/messages.ts";
import { readManifest } from "./manifest.ts";
import { Plugin } from "./plugin.ts";

/** Where the plugins came from that the daemon has fetched, by their ids. */
const OriginsSchema = z.record(
  z.string(),
  PluginListItemSchema.pick({ source: true, npm: true, installation: true, remote: true, ref: true, commit: true })
    // Where it lies, and the folder that was made for it.
    .extend({ path: z.string(), home: z.string().optional() }),
);
type Origins = z.infer<typeof OriginsSchema>;

interface PluginNews {
  pluginId: string;
  settingsId?: string;
}

interface Deps {
  home: string;
  config: DaemonConfig;
  agents: Agents;
  workspaces: Workspaces;
}

/** The plugins of this host. Its configuration says which there are, and which of them run. */
export class Plugins {
  /** Tells of another catalog, or with a settings id of other settings. */
  readonly news = new Listeners<PluginNews>();
  readonly #folder: string;
  readonly #config: DaemonConfig;
  readonly #agents: Agents;
  readonly #workspaces: Workspaces;
  readonly #originsFile: JsonFile<typeof OriginsSchema>;
  readonly #oneAfterAnother = createSerialQueue();
  readonly #plugins = new Map<string, Plugin>();
  readonly #stopFollowing: () => void;
  #origins: Origins;

  static async open(deps: Deps): Promise<Plugins> {
    const file = new JsonFile(join(deps.home, "plugins/origins.json"), OriginsSchema);
    // Without sound origins the plugins still run, since the configuration lists them. They are
    // then described as plain directories.
    return new Plugins(deps, file, (await file.readIfSound()) ?? {});
  }

  private constructor(
    { home, config, agents, workspaces }: Deps,
    file: JsonFile<typeof OriginsSchema>,
    origins: Origins,
  ) {
    this.#folder = join(home, "plugins");
    this.#config = config;
    this.#agents = agents;
    this.#workspaces = workspaces;
    this.#originsFile = file;
    this.#origins = origins;
    this.#stopFollowing = config.changes.add(() => this.#follow());
    // The listener is for later changes; what the configuration says already is followed here.
    this.#follow();
  }

  /** Starts and stops what the configuration says. */
  #follow(): void {
    const { pluginsEnabled = false, plugins = {} } = this.#config.value;
    for (const [id, plugin] of this.#plugins) {
      // A plugin keeps its path for life, so one with another path is dropped here and made anew
      // below.
      if (plugins[id]?.path === plugin.path) continue;
      this.#plugins.delete(id);
      plugin.switch(false);
    }
    for (const [id, { path, enabled = true }] of Object.entries(plugins)) {
      const plugin = this.#plugins.get(id) ?? this.#createPlugin(id, path);
      this.#plugins.set(id, plugin);
      // Both switches must be on. `switch` ignores what it has been told before, so an unrelated
      // change of the configuration restarts nothing.
      plugin.switch(pluginsEnabled && enabled);
    }
  }

  #createPlugin(id: string, path: string): Plugin {
    // The settings lie under the id and outside the plugin's own folder, so deleting that folder
    // leaves them alone.
    return new Plugin(id, path, {
      settings: join(this.#folder, "settings", id),
      changed: () => this.news.call({ pluginId: id }),
      changedSettings: (settingsId) => this.news.call({ pluginId: id, settingsId }),
      answer: (request) => this.#answer(id, request),
    });
  }

  #answer(pluginId: string, request: HostSideRequest): unknown {
    if (request.kind === "write item") {
      // The id comes last and so replaces any that the item brings: a plugin can't write in
      // another's name.
      return this.#agents.get(request.agentId).record({ ...request.item, pluginId });
    }
    const { entries } = this.#workspaces.directory;
    return entries.map(({ id, name, workspaceDirectory: directory }): HostSideWorkspace => ({ id, name, directory }));
  }

  /** What the app runs. Whatever is starting at the moment joins it later. */
  get catalog(): PluginCatalogEntry[] {
    // One that does not run has no entry, and the empty array in its place vanishes in `flatMap`.
    return [...this.#plugins.values()].flatMap(({ catalogEntry }) => catalogEntry ?? []);
  }

  /** All that there are, as soon as none of them is starting or stopping. */
  async list(): Promise<PluginListItem[]> {
    return Promise.all([...this.#plugins.values()].map((plugin) => this.#describe(plugin)));
  }

  async #describe(plugin: Plugin): Promise<PluginListItem> {
    // Waits for what is queued, so that status and error are those of a finished start or stop.
    await plugin.settled;
    const { id, path, status, error } = plugin;
    // This is the plugin's own switch. It can be true while the status is "disabled", namely when
    // plugins are off as a whole.
    const enabled = this.#config.value.plugins?.[id]?.enabled ?? true;
    // One that has never run has read nothing yet.
    const { description } = plugin.manifest ?? (await readManifest(path).catch(() => undefined)) ?? {};
    // An origin counts only for the path it was noted with. If the configuration now names another
    // folder under this id, that one is a plain directory.
    const known = this.#origins[id];
    const { home: _home, ...origin } =
      known?.path === path
        ? known
        : { source: "directory" as const, installation: { identity: { kind: "directory" as const, path } } };
    return { ...origin, id, description, path, enabled, status, error };
  }

  #get(id: string): Plugin {
    const plugin = this.#plugins.get(id);
    if (!plugin) throw new Error(`This host has no plugin ${id}.`);
    return plugin;
  }

  readLog(id: string): PluginLogEntry[] {
    return this.#get(id).log.entries;
  }

  async call(id: string, method: string, input: unknown): Promise<unknown> {
    return this.#get(id).call(method, input);
  }

  /** `id` is the one that the caller expects. */
  install({ id: expected, ...order }: PluginOrder & { id?: string | undefined }): Promise<PluginListItem> {
    return this.#oneAfterAnother(async () => {
      // Each installation gets a new folder, which can be deleted whole on failure without
      // touching another plugin.
      const home = join(this.#folder, "fetched", newId());
      try {
        const { folder, origin } = await fetchSource(order, home);
        const { id } = await readManifest(folder);
        if (expected && expected !== id) throw new Error(`The plugin there is ${id}, not ${expected}.`);
        if (this.#plugins.has(id)) throw new Error(`This host has a plugin ${id} already. Remove it first.`);
        const isFetched = origin.source !== "directory";
        // Written before the configuration, so that the origin is known when `#follow` makes the
        // plugin. `home` is noted only for what was fetched, which keeps `remove` from deleting a
        // folder that somebody else made.
        await this.#writeOrigins({ ...this.#origins, [id]: { ...origin, path: folder, ...(isFetched && { home }) } });
        // The configuration names a directory whatever the source was. `enabled` is left out,
        // which counts as true.
        const plugins = { ...this.#config.value.plugins, [id]: { source: "directory" as const, path: folder } };
        await this.#config.apply({ plugins });
        // A plugin that fails to start stays installed: its status says so, and nothing is thrown
        // here.
        return await this.#describe(this.#get(id));
      } catch (error) {
        await rm(home, { recursive: true, force: true });
        throw error;
      }
    });
  }

  async #writeOrigins(origins: Origins): Promise<void> {
    // The file comes first, so a failed write leaves the old origins in memory.
    await this.#originsFile.write(origins);
    this.#origins = origins;
  }

  /** Fails when it does not run afterwards. */
  async reload(id: string): Promise<PluginListItem> {
    const plugin = this.#get(id);
    // For a plugin that is switched off this does nothing, which the status then shows.
    await plugin.load();
    const described = await this.#describeSound(plugin);
    if (described.status === "disabled") throw new Error(`The plugin ${id} is switched off.`);
    return described;
  }

  async #describeSound(plugin: Plugin): Promise<PluginListItem> {
    const described = await this.#describe(plugin);
    if (described.status === "failed") throw new Error(described.error);
    return described;
  }

  /** Fails when it is on afterwards and does not run. */
  async setEnabled(id: string, enabled: boolean): Promise<PluginListItem> {
    const plugin = this.#get(id);
    // The entry is replaced as a whole. Without the same path, `#follow` would drop this plugin
    // and make another.
    const source = { source: "directory" as const, path: plugin.path, enabled };
    await this.#oneAfterAnother(() => this.#config.apply({ plugins: { ...this.#config.value.plugins, [id]: source } }));
    return this.#describeSound(plugin);
  }

  /** Its settings stay, for when it is installed again. So does a folder that the daemon has not made. */
  remove(id: string): Promise<void> {
    return this.#oneAfterAnother(async () => {
      const plugin = this.#get(id);
      const { [id]: _plugin, ...plugins } = this.#config.value.plugins ?? {};
      await this.#config.apply({ plugins });
      // `#follow` only queues the stop. The folder may go once the process that runs in it has
      // ended.
      await plugin.settled;
      const { [id]: origin, ...origins } = this.#origins;
      // One that was only entered in the configuration has no origin, and nothing more to clear
      // away.
      if (!origin) return;
      await this.#writeOrigins(origins);
      // Comes last: if it fails, a folder is left over, but the plugin is gone from the
      // configuration and the origins.
      if (origin.home) await rm(origin.home, { recursive: true, force: true });
    });
  }

  async close(): Promise<void> {
    // Comes first, so that no change of the configuration switches a plugin on again while they
    // stop.
    this.#stopFollowing();
    await Promise.all(
      [...this.#plugins.values()].map((plugin) => {
        // This only queues the stop; `settled` queues behind it and so waits for its end.
        plugin.switch(false);
        return plugin.settled;
      }),
    );
  }
}
