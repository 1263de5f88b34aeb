import { isRecord } from "@/base/is-record";
import type { PluginButtonHandle } from "../buttons/plugin-button-store";
import type { PluginButton } from "../records/buttons";
import type { PluginContributions } from "../records/contributions";
import type { InstalledPlugin } from "../records/installed-plugin";
import type { PluginClientRuntime } from "./client-runtime";
import { createModuleTable } from "./module-table";
import { createRegistrations, type PluginRegistrations } from "./registrations";

/** What a plugin's setup function gets. */
export type PluginClientApi = PluginClientRuntime & PluginRegistrations;

/**
 * Runs the plugin's code, which fills the plugin's lists, now and later: `onChange` tells of what comes later. Gives what
 * stops it. When it throws, nothing of the plugin is left.
 */
export function runPluginClientBundle(
  plugin: InstalledPlugin,
  runtime: PluginClientRuntime,
  onChange: () => void,
): () => Promise<void> {
  const { id } = plugin;
  const setUp = readSetUp(id, evaluate(id, plugin.clientBundle)(createModuleTable(runtime)));
  const keys = new Set<string>();
  const removals = new Set<() => void>();
  let isSetUp = false;
  let isStopped = false;

  /** Gives the undoing, which is also done when the plugin stops. */
  function track(undo: () => void): () => void {
    const remove = () => {
      if (removals.delete(remove)) undo();
    };
    removals.add(remove);
    return remove;
  }
  function removeAll(): void {
    for (const remove of removals) remove();
  }
  const tellChange = () => {
    if (isSetUp) onChange();
  };

  const registrations = createRegistrations({
    has: (kind, key) => keys.has(`${kind} ${key}`),
    add(kind, key, contribution) {
      keys.add(`${kind} ${key}`);
      changeList(plugin, kind, (list) => [...list, contribution]);
      tellChange();
      return track(() => {
        keys.delete(`${kind} ${key}`);
        changeList(plugin, kind, (list) => list.filter((each) => each !== contribution));
        tellChange();
      });
    },
  });
  const addButton = (add: (button: PluginButton) => PluginButtonHandle) => (button: PluginButton) => {
    if (isStopped) throw new Error("Plugin has stopped");
    const handle = add(button);
    const { signal } = plugin.lifetime;
    const remove = track(() => {
      signal.removeEventListener("abort", remove);
      handle.remove();
    });
    // The plugin's own cleanup can take its time, and by then its next run has the same buttons.
    signal.addEventListener("abort", remove);
    return {
      remove,
      update(changed: PluginButton) {
        if (removals.has(remove) && !isStopped) handle.update(changed);
      },
    };
  };
  const api: PluginClientApi = {
    ...runtime,
    ...registrations,
    addComposerPill: addButton(runtime.addComposerPill),
    addHeaderButton: addButton(runtime.addHeaderButton),
  };

  let cleanUp: unknown;
  try {
    cleanUp = setUp(api);
    if (!isCleanup(cleanUp)) throw new Error(`Plugin ${id} contribution must return a cleanup function`);
    for (const item of plugin.sidebarItems) {
      if (!plugin.surfaces.some((surface) => surface.id === item.surface))
        throw new Error(`Sidebar item ${item.id} references missing surface ${item.surface}`);
    }
  } catch (error) {
    isStopped = true;
    const left = cleanUp;
    new Promise((resolve) => resolve(isCleanup(left) ? left() : left)).catch((failure: unknown) =>
      console.warn(`[Plugins] Cleanup failed after setup error for ${id}`, failure),
    );
    removeAll();
    throw error;
  }
  isSetUp = true;

  const finish = cleanUp;
  return async () => {
    if (isStopped) return;
    isStopped = true;
    try {
      await finish();
    } finally {
      removeAll();
    }
  };
}

type Cleanup = () => unknown;
const isCleanup = (value: unknown): value is Cleanup => typeof value === "function";

function changeList<Kind extends keyof PluginContributions>(
  plugin: InstalledPlugin,
  kind: Kind,
  change: (list: readonly PluginContributions[Kind][number][]) => readonly PluginContributions[Kind][number][],
): void {
  plugin[kind] = change(plugin[kind]) as InstalledPlugin[Kind];
}

function evaluate(id: string, bundle: string): (requireModule: (name: string) => unknown) => unknown {
  // Called indirectly, `eval` lets the code see the global scope alone. Phones have no other way to run code from a
  // text.
  // oxlint-disable-next-line eslint/no-eval
  const factory: unknown = (0, eval)(bundle);
  if (typeof factory !== "function") throw new Error(`Plugin ${id} client bundle is not executable`);
  return (requireModule) => factory(requireModule) as unknown;
}

function readSetUp(id: string, exported: unknown): (api: PluginClientApi) => unknown {
  const setUp = isRecord(exported) ? exported.default : undefined;
  if (typeof setUp !== "function") throw new Error(`Plugin ${id} must default export a function`);
  return (api) => setUp(api) as unknown;
}
