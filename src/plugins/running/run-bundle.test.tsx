/*
 * Tests a plugin's run from the text of its bundle to its lists and buttons, by way of a
 * `PluginRegistry`. `install` gives the registry a catalog with one plugin and reads back the
 * plugin or the reason it failed, and `setUp` does so for a setup function written in the test.
 * The registry is new for each test, but the button store is shared, so buttons left behind by one
 * test would show in the next.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import "@/ui/register-themes";
import { DaemonClient } from "@/client/daemon-client";
import { pluginButtonStore } from "../buttons/plugin-button-store";
import { loadPluginIcons } from "../icons/icon-set";
import { PluginRegistry } from "../registry/plugin-registry";
import { assertPluginCompatibility, pluginEngine } from "./plugin-engine";
import type { PluginClientApi } from "./run-bundle";

// All 2,500 of them would take their time.
vi.mock("lucide-react-native/icons", () => ({ Star: () => null }));

const client = new DaemonClient({ url: "ws://127.0.0.1", clientId: "test" }); // Never connected.
let registry = new PluginRegistry();

beforeAll(loadPluginIcons);
beforeEach(() => {
  registry = new PluginRegistry();
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

/**
 * Installing is synchronous, so the outcome can be read at once. A bundle that fails is missing
 * from the snapshot: `plugin` is then undefined and `error` holds the message.
 */
function install(clientBundle: string) {
  registry.installCatalog("host", [{ id: "tried", clientBundle }], { client, engine: pluginEngine });
  return { plugin: registry.getSnapshot()[0], error: registry.getEvaluationError("host", "tried") };
}

/** Runs a plugin whose setup function is this. */
function setUp(run: (api: PluginClientApi) => unknown) {
  // The bundle is run by an indirect `eval`, which sees globals but nothing of this module, so the
  // function has to travel through `globalThis`.
  Object.assign(globalThis, { triedSetUp: run });
  return install("(function () { return { default: triedSetUp }; })");
}

/**
 * Buttons aren't among the plugin's lists, so they are read from the store.
 */
const shownButtons = () => pluginButtonStore.getButtons({ serverId: "host", workspaceId: "w", agentId: null });
const nothing = () => {};
const Component = () => null;
const text = { title: "T", icon: "star" };
/**
 * Leaves out the locations on purpose of the default, which a test below expects to be
 * `["workspace"]`.
 */
const panel = { ...text, id: "p", context: "workspace" as const, Component };
const schema = { safeParse: (data: unknown) => ({ success: true as const, data }) };

// The cases fail at different stages: the text gives no function, the module has no usable default
// export, `require` refuses a name, or setup returns a promise in place of a cleanup.
// `constructor` is there because plain objects inherit that name, so a careless table lookup would
// find it.
test.each([
  ["({})", "Plugin tried client bundle is not executable"],
  ["(function () { return function () {}; })", "Plugin tried must default export a function"],
  ["(function (require) { return require('node:fs'); })", 'Module "node:fs" is not available in plugin client code'],
  ["(function (require) { return require('constructor'); })", 'Module "constructor" is not available'],
  ["(function () { return { default: async function () {} }; })", "must return a cleanup function"],
])("%s does not run", (bundle, reason) => {
  const { plugin, error } = install(bundle);
  expect(plugin).toBeUndefined();
  expect(error).toContain(reason);
});

// The sidebar item with a missing surface fails only after setup has returned; the other rows
// throw inside their call.
test.each<[string, (api: PluginClientApi) => unknown]>([
  ["Invalid surface id: Big", (api) => api.addSurface("Big", Component)],
  ["Invalid surface id: 1st", (api) => api.addSurface("1st", Component)],
  ["Surface a is not a component", (api) => api.addSurface("a", {} as typeof Component)],
  ["Sidebar item a has no title", (api) => api.addSidebarItem({ ...text, id: "a", surface: "s", title: " " })],
  ["Sidebar item a has no icon", (api) => api.addSidebarItem({ id: "a", title: "T", surface: "s" } as never)],
  ["Sidebar item a references missing surface s", (api) => api.addSidebarItem({ ...text, id: "a", surface: "s" })],
  ["Unknown icon: constructor", (api) => api.addSettingsScreen({ ...panel, icon: "constructor" })],
  ["Unknown icon: Star", (api) => api.addWorkspacePanel({ ...panel, icon: "Star" })],
  ["must support at least one location", (api) => api.addWorkspacePanel({ ...panel, locations: [] })],
  ["has duplicate locations", (api) => api.addWorkspacePanel({ ...panel, locations: ["explorer", "explorer"] })],
  [
    "has invalid item type: plugin",
    (api) => api.addTimelineTransformer({ id: "a", query: { itemType: "plugin" as "todo" }, transform: nothing }),
  ],
  [
    "Invalid timeline transformer id:  a",
    (api) => api.addTimelineTransformer({ id: " a", query: { itemType: "todo" }, transform: nothing }),
  ],
  [
    "Duplicate timeline renderer: a/1",
    (api) => [1, 2, 1].map((version) => api.addTimelineRenderer({ kind: "a", version, schema, Component })),
  ],
])("a setup fails whole: %s", (reason, register) => {
  let api: PluginClientApi | undefined;
  const finish = vi.fn<() => void>();
  const { plugin, error } = setUp((given) => {
    api = given;
    // Added before the failing call, so that there is something to undo.
    given.addHeaderButton({ ...text, behavior: { kind: "menu", items: [] } });
    register(given);
    return finish;
  });
  expect(plugin).toBeUndefined();
  expect(error).toContain(reason);
  expect(shownButtons()).toEqual([]);
  // The plugin may have kept its `api`. After a failed setup it must refuse new buttons, since
  // nothing would remove them any more.
  expect(() => api?.addHeaderButton({ ...text, behavior: { kind: "menu", items: [] } })).toThrow("Plugin has stopped");
});

test("what comes and goes later is seen at once, in lists that are new each time", async () => {
  let api!: PluginClientApi;
  const { plugin } = setUp((given) => {
    api = given;
    given.addWorkspacePanel({ ...panel, id: " p ", title: " T " });
    return nothing;
  });
  expect(plugin!.workspacePanels).toEqual([{ ...panel, locations: ["workspace"] }]);
  const heard = vi.fn<() => void>();
  registry.subscribe(heard);
  // Each change puts a new array in place of the old one, so `before` stays empty after the
  // surface is added.
  const before = plugin!.surfaces;
  const remove = api.addSurface("late", Component);
  expect([before, plugin!.surfaces]).toEqual([[], [{ id: "late", Component }]]);
  remove();
  remove();
  api.addSurface("late", Component);
  // Three for add, remove and add again. The second `remove` finds its entry gone and tells
  // nobody.
  expect(heard).toHaveBeenCalledTimes(3);

  const button = api.addHeaderButton({ ...text, behavior: { kind: "menu", items: [] } });
  button.update({ ...text, title: "New", behavior: { kind: "menu", items: [] } });
  expect(shownButtons()).toMatchObject([{ button: { title: "New" } }]);
  registry.removeHost("host");
  // The lists are emptied only after the plugin's cleanup has been awaited, hence the waiting.
  await vi.waitFor(() => expect([shownButtons(), plugin!.surfaces, plugin!.workspacePanels]).toEqual([[], [], []]));
  // A handle that outlives its plugin is ignored here; it neither throws nor brings the button
  // back.
  button.update({ ...text, behavior: { kind: "menu", items: [] } });
  expect(shownButtons()).toEqual([]);
  // Removing the host is heard once, though two contributions leave the lists with it.
  expect(heard).toHaveBeenCalledTimes(4);
});

test("the buttons of a plugin that has stopped are gone at once, however long its own cleanup takes", () => {
  setUp((api) => {
    api.addHeaderButton({ ...text, behavior: { kind: "menu", items: [] } });
    // This promise never settles, so the removal that follows the cleanup is never reached. The
    // button has to go by the abort signal of the plugin's lifetime.
    return () => new Promise(nothing);
  });
  expect(shownButtons()).toHaveLength(1);
  registry.removeHost("host");
  expect(shownButtons()).toEqual([]);
});

// A prerelease satisfies a lower range, and an app version of `null` satisfies even `>=9`.
test.each([
  [undefined, "1.0.0", undefined],
  [">=0.1", "0.2.0-beta.1", undefined],
  [">=0.3", "0.2.0", "needs Ruvak >=0.3"],
  ["soon", "0.2.0", "can't be read: soon"],
  [">=9", null, undefined],
])("a plugin for %s in version %s: %s", (ruvak, version, reason) => {
  const message = () => {
    try {
      assertPluginCompatibility({ requirements: { ruvak } }, version);
    } catch (error) {
      return (error as Error).message;
    }
  };
  expect(message() ?? "").toContain(reason ?? "");
  // Any text contains the empty string, so for the rows without a reason it is this line that
  // proves nothing was thrown.
  expect(message() === undefined).toBe(reason === undefined);
});
