/*
 * Measures what plugins cost a page in files loaded, restarts, entries given to transformers and
 * draws. It puts a counting plugin on the demo host, opens a page, and reads the counts before and
 * after events that should leave plugins alone. All the figures should be 0, which a broken count
 * would give as well, so several checks first make sure that something was counted. The page
 * without plugins comes last, because plugins are turned off for the whole host by then.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { Daemon } from "../daemon/daemon.ts";
import type { getHostRuntimeStore } from "../src/host-runtime/store/get-host-runtime-store.ts";
import type { PluginEngine, PluginRegistry } from "../src/plugins/registry/plugin-registry.ts";
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import { followModules } from "./follow-modules.ts";
import type { Row } from "./row.ts";

const events = 1000;
/** What plugins add to the sidebar, to the header and above the composer. */
const added = '[data-testid^="plugin-sidebar-"], [role="toolbar"], [aria-label="Notes for later"]';

/**
 * What the page's global object holds once findPlugins has run and the app's modules have been
 * seen. It serves only to give types to code that runs in the page.
 */
interface App {
  pluginRegistry: PluginRegistry;
  pluginEngine: PluginEngine;
  getHostRuntimeStore: typeof getHostRuntimeStore;
  /** Counted by the plugin below. */
  counted: { starts: number; items: number };
}

/** Gets hold of what runs plugins. Runs in the page. */
function findPlugins(): void {
  // The counts have to be there before the counting plugin starts, as it adds to them by their
  // global name.
  Object.assign(globalThis, {
    counted: { starts: 0, items: 0 },
    // Each of the three is kept as soon as a module brings it, and a module without it leaves the
    // one already found in place.
    onModule({ pluginRegistry, pluginEngine, getHostRuntimeStore: getStore }: Partial<App>) {
      if (getStore) Object.assign(globalThis, { getHostRuntimeStore: getStore });
      if (pluginRegistry) Object.assign(globalThis, { pluginRegistry });
      if (pluginEngine) Object.assign(globalThis, { pluginEngine });
    },
  });
}

/**
 * Kept as text, since it is written to a file and run in the page, where it can reach nothing of
 * this module. The transformer counts each call and returns undefined.
 */
const counter = `
  export default (plugin) => {
    counted.starts += 1;
    plugin.addTimelineTransformer({
      id: "count",
      query: { itemType: "assistant_message" },
      transform: () => void (counted.items += 1),
    });
    return () => {};
  };`;

/**
 * Both files are written before the config names their folder, and the plugins already configured
 * are kept beside the new one.
 */
async function addCounter({ host: { world } }: Daemon): Promise<void> {
  const path = join(world.home, "counter");
  await mkdir(path);
  await writeFile(join(path, "plugin.json"), '{ "id": "counter", "client": "client.js" }');
  await writeFile(join(path, "client.js"), counter);
  await world.config.apply({ plugins: { ...world.config.value.plugins, counter: { source: "directory", path } } });
}

const readCounted = (page: Page) => page.evaluate<App["counted"]>("({ ...counted })");

/** Another host's plugin starts and stops, as far as this page can tell. */
async function changeOtherHost(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { pluginRegistry, pluginEngine: engine, getHostRuntimeStore: getStore } = globalThis as unknown as App;
    const clientBundle = "(function () { return { default: function () { return function () {}; } }; })";
    // Borrows the client of the host that the first plugin belongs to, so at least one plugin has
    // to be installed by now.
    const client = getStore().getClient(pluginRegistry.getSnapshot()[0]!.serverId)!;
    pluginRegistry.installCatalog("another host", [{ id: "other", clientBundle }], { client, engine });
    // Had the other plugin never been installed, the page would have had nothing to react to and a
    // count of 0 would mean nothing.
    if (pluginRegistry.getSnapshot().every(({ id }) => id !== "other")) throw new Error("No plugin has started.");
    pluginRegistry.removeHost("another host");
  });
}

/** The files that came for plugins alone. */
async function countFiles(page: Page): Promise<number> {
  const names = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));
  return names.filter((name) => name.includes("plugin-engine")).length;
}

/** What plugins cost those who have none, and those who have some while nothing of them changes. */
export async function plugins(): Promise<Row[]> {
  const { daemon, page, openPage, close } = await openDemoPage();
  const address = `http://127.0.0.1:${daemon.port}`;
  const { world } = daemon.host;
  // Comes before the page is opened, so that the plugin is there from its first load and its one
  // start belongs to the state before the events.
  await addCounter(daemon);
  await prepareToCountDraws(page);
  await page.addInitScript(findPlugins);
  await page.addInitScript(followModules);
  await page.goto(address);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByRole("tab", { name: /^Every dinner/ }).click();
  await page.getByRole("button", { name: "Notes for later" }).filter({ visible: true }).last().waitFor();
  await letPageRest(page, 2000);

  const before = await readCounted(page);
  // Exactly one start is the point to count from, and some items must have passed through the
  // transformer, or the zeros below would prove nothing.
  if (before.starts !== 1 || before.items === 0) throw new Error("The counting plugin has counted nothing.");
  // The news names a plugin that is not the counting one, so any further start of that one is
  // needless.
  for (let times = 0; times < 3; times += 1) world.plugins.news.call({ pluginId: "nobody" });
  await letPageRest(page, 1500);
  const evaluations = (await readCounted(page)).starts - before.starts;
  // Read anew, so that items given while the news was handled do not count against the other
  // host's change.
  const { items } = await readCounted(page);
  await changeOtherHost(page);
  await letPageRest(page, 1000);
  const given = (await readCounted(page)).items - items;

  const agent = world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith("What does"))!;
  const draws = await countDraws(page, added, async () => {
    // Even counts set "running" and odd ones "idle", so each event differs from the one before it.
    for (let count = 0; count < events; count += 1) agent.change({ status: count % 2 ? "idle" : "running" });
    await letPageRest(page, 1000);
  });

  // Opening a plugin's own menu has to draw something. This shows that the selector and the
  // counting still work, and that the figure above can be believed.
  const opening = await countDraws(page, added, () =>
    page.getByRole("button", { name: "Notes for later" }).filter({ visible: true }).last().click(),
  );
  if (opening === 0) throw new Error("A plugin's menu has opened, and no draw of it was counted.");

  // The files are known by a part of their name. Finding some here, where plugins run, shows that
  // the name still fits before their absence is measured.
  if ((await countFiles(page)) === 0) throw new Error("The files for plugins are called otherwise by now.");
  await world.config.apply({ pluginsEnabled: false });
  // Needs a page of its own: the first one has loaded the files already, and they stay in its list
  // of resources.
  const plain = await openPage();
  await plain.goto(address);
  await plain.getByRole("button", { name: /\bmain\b/ }).click();
  await letPageRest(plain, 2000);
  const files = await countFiles(plain);
  await close();
  return [
    { name: "on a host without plugins: files loaded for them", figure: files, bound: 0 },
    { name: "the same plugins, told of again: those that start anew", figure: evaluations, bound: 0 },
    { name: "another host's plugins change: items of 10,000 entries given to transformers", figure: given, bound: 0 },
    { name: "1,000 events of an agent: draws of what plugins have added", figure: draws, bound: 0 },
  ];
}
