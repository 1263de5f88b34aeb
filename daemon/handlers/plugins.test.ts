import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { createReadStream } from "node:fs";
import { cp, mkdir, readFile, symlink, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { serveRepositories } from "../../tests/serve-repositories.ts";
import type { DaemonClient } from "../../src/client/daemon-client.ts";

const local = prepareLocalDaemon();
const shared = `
  import { defineRpc, defineSettings } from "@ravaviva/plugin";
  import { z } from "zod";
  export const count = defineRpc({ name: "count", input: z.object({ of: z.string() }), output: z.int() });
  export const look = defineSettings({
    id: "look", scope: "host", version: 1, schema: z.object({ size: z.number().max(9, "Too large") }),
  });`;
const host = `
  import { spawn } from "node:child_process";
  import { count, look } from "./shared.js";
  export default (host) => {
    const settings = host.settings(look, { size: 1 });
    host.handle(count, async ({ of }) => {
      if (of === "nothing") {
        spawn("sleep", ["1000"], { stdio: "inherit" }); // It is not to outlive the plugin.
        process.exit(3);
      }
      console.log("counting", of);
      return of.length * (await settings.read()).size;
    });
  };`;
const client = `
  import { Text } from "react-native";
  import { count } from "./shared.js";
  export const numbers = [];
  for (const number of [1, 2]) numbers.push(() => number);
  export default () => <Text>{count.name}</Text>;`;

async function writePlugin(id: string, files: Record<string, string>): Promise<string> {
  const folder = join(local.home, "written", id);
  const manifest = JSON.stringify({ id, client: "client.jsx", ...("host.js" in files && { host: "host.js" }) });
  await mkdir(folder, { recursive: true });
  for (const [name, text] of Object.entries({
    "plugin.json": manifest,
    "client.jsx": client,
    "shared.js": shared,
    ...files,
  }))
    await writeFile(join(folder, name), text);
  return folder;
}

/** Notes which plugins' catalog entries or settings are said to have changed. */
async function followPlugins(daemon: DaemonClient): Promise<string[]> {
  const news: string[] = [];
  const events = daemon.observeEvents(["status.plugin_catalog_changed", "status.plugin_settings_changed"]);
  events.subscribe({
    snapshot() {},
    update(message) {
      if (message.type !== "status") return;
      const { pluginId, settingsId = "catalog" }: Record<string, unknown> = message.payload;
      news.push(`${String(pluginId)} ${String(settingsId)}`);
    },
  });
  await events.ready;
  return news;
}

/** What the bundle exports, with these in the place of the app's modules. */
function run(bundle: string): { numbers: (() => number)[]; default: () => unknown } {
  const modules: Record<string, unknown> = {
    "react/jsx-runtime": { jsx: (type: string, props: object) => ({ type, props }) },
    "react-native": { Text: "text" },
    "@ravaviva/plugin": { defineRpc: (rpc: unknown) => rpc, defineSettings: () => ({}) },
    zod: { z: new Proxy({}, { get: () => () => ({ max: () => ({}) }) }) },
  };
  // oxlint-disable-next-line eslint/no-eval
  return (0, eval)(bundle)((name: string) => modules[name]);
}

beforeEach(async () => {
  await local.daemon.host.world.config.apply({ pluginsEnabled: false, plugins: {} });
});

test("a plugin runs while it is wanted, and each saved file counts at once", async () => {
  const daemon = await local.connect();
  const folder = await writePlugin("counter", { "host.js": host });
  expect(await daemon.installPluginSource({ source: folder })).toMatchObject({ status: "disabled", enabled: true });
  expect(await daemon.getPluginCatalog()).toEqual([]);
  const news = await followPlugins(daemon);
  await daemon.patchDaemonConfig({ pluginsEnabled: true });
  expect(await daemon.listPlugins()).toMatchObject([{ id: "counter", status: "running" }]);
  expect(news).toEqual(["counter catalog"]);

  const [entry] = await daemon.getPluginCatalog();
  const { numbers, default: draw } = run(entry!.clientBundle);
  expect(numbers.map((number) => number())).toEqual([1, 2]);
  expect(draw()).toEqual({ type: "text", props: { children: "count" } });
  // Phones run scripts with an engine that takes these for `var`.
  expect(entry!.clientBundle).not.toMatch(/\b(?:const|let) /);

  expect(await daemon.invokePluginRpc("counter", "count", { of: "four" })).toBe(4);
  await expect(daemon.invokePluginRpc("counter", "count", { of: 4 })).rejects.toThrow("expected string");
  await expect(daemon.invokePluginRpc("counter", "constructor", {})).rejects.toThrow("no method");
  expect(await daemon.getPluginLogs("counter")).toMatchObject([{ stream: "stdout", message: "counting four" }]);

  news.length = 0;
  await writeFile(join(folder, "client.jsx"), client.replace("count.name", '"new"'));
  await vi.waitFor(() => expect(news).toEqual(["counter catalog"]));
  expect((await daemon.getPluginCatalog())[0]!.clientBundle).toContain('"new"');

  await daemon.disablePlugin("counter");
  expect(await daemon.getPluginCatalog()).toEqual([]);
  await expect(daemon.invokePluginRpc("counter", "count", { of: "four" })).rejects.toThrow("not running");
  await daemon.removePlugin("counter");
  expect(await daemon.listPlugins()).toEqual([]);
  expect(await readFile(join(folder, "client.jsx"), "utf8")).toContain('"new"');
});

test("settings outlive the daemon, and a save over newer ones is refused", async () => {
  const folder = await writePlugin("looks", { "host.js": host });
  await (await local.connect()).installPluginSource({ source: folder });
  await (await local.connect()).patchDaemonConfig({ pluginsEnabled: true });
  const save = async (revision: string, size: unknown) =>
    (await local.connect()).invokePluginRpc("looks", "settings.look.write", { revision, values: { size } });
  expect(await save("0", 2)).toEqual({ status: "saved", revision: "1", values: { size: 2 } });
  expect(await save("0", 3)).toMatchObject({ status: "conflict" });
  expect(await save("1", 10)).toEqual({ status: "invalid", error: "Too large" });

  await local.restart();
  const daemon = await local.connect();
  const news = await followPlugins(daemon);
  await daemon.listPlugins();
  expect(await daemon.invokePluginRpc("looks", "count", { of: "four" })).toBe(8);
  news.length = 0;
  const reset = await daemon.invokePluginRpc("looks", "settings.look.reset", { revision: "1" });
  expect(reset).toEqual({ status: "saved", revision: "2", values: { size: 1 } });
  expect(news).toEqual(["looks look"]);
});

test("one that breaks costs only itself, and comes back when it is mended", async () => {
  const daemon = await local.connect();
  await daemon.patchDaemonConfig({ pluginsEnabled: true });
  const folder = await writePlugin("breaks", { "host.js": host, "client.jsx": "export const = 1;" });
  await daemon.installPluginSource({ source: await writePlugin("sound", {}) });
  expect(await daemon.installPluginSource({ source: folder })).toMatchObject({ status: "failed" });
  await expect(daemon.reloadPlugin("breaks")).rejects.toThrow("client.jsx: Unexpected token");
  expect(await daemon.getPluginCatalog()).toMatchObject([{ id: "sound" }]);

  await writeFile(join(folder, "client.jsx"), "export default async () => import('./shared.js');");
  const findError = async () => (await daemon.listPlugins()).find(({ id }) => id === "breaks")?.error;
  await vi.waitFor(async () => expect(await findError()).toContain("does not work on phones"));
  await writeFile(join(folder, "client.jsx"), client);
  await vi.waitFor(async () => expect(await findError()).toBeUndefined());

  await expect(daemon.invokePluginRpc("breaks", "count", { of: "nothing" })).rejects.toThrow("exit code 3");
  expect(await findError()).toContain("exit code 3");
  expect(await daemon.getPluginCatalog()).toMatchObject([{ id: "sound" }]);
  expect(await daemon.reloadPlugin("breaks")).toMatchObject({ status: "running" });
});

test.each([
  ["counter", "Name a folder from its root"],
  ["/nowhere", "There is no folder"],
  ["/etc", "There is no plugin in"],
  ["git:/etc", "not a repository's address"],
  ["git:--upload-pack=x", "not a repository's address"],
  ["file:///etc/x", "not a repository's address"],
  ["npm:../x", "not a package's name"],
  ["npm:--global", "not a package's name"],
  ["github:a", "as owner/name"],
])("%s is refused: %s", async (source, reason) => {
  await expect((await local.connect()).installPluginSource({ source })).rejects.toThrow(reason);
});

test("a plugin comes out of a repository, and from nowhere outside of it", async () => {
  const daemon = await local.connect();
  await daemon.patchDaemonConfig({ pluginsEnabled: true });
  const repository = join(local.home, "served/plugins");
  await mkdir(repository, { recursive: true });
  await cp(await writePlugin("packed", {}), join(repository, "packed"), { recursive: true });
  await symlink(local.home, join(repository, "link"));
  const git = (...args: string[]) => execFileSync("git", ["-C", repository, ...args]);
  git("init", "--quiet");
  git("add", ".");
  git("-c", "user.name=a", "-c", "user.email=a@a.example", "commit", "--quiet", "--message=One");

  const remote = `${await serveRepositories(join(local.home, "served"))}/plugins`;
  await expect(daemon.installPluginSource({ source: `${remote}:link/written/packed` })).rejects.toThrow("outside");
  const plugin = await daemon.installPluginSource({ source: `${remote}:packed` });
  expect(plugin).toMatchObject({ status: "running", installation: { identity: { remote, pluginPath: "packed" } } });
  await daemon.removePlugin("packed");
  await expect(readFile(join(plugin.path, "plugin.json"))).rejects.toThrow("ENOENT");
});

test("a plugin comes out of a package, whose own scripts don't run", async () => {
  const daemon = await local.connect();
  await daemon.patchDaemonConfig({ pluginsEnabled: true });
  const folder = await writePlugin("boxed", {
    "package.json": JSON.stringify({
      name: "boxed-plugin",
      version: "1.2.3",
      scripts: { postinstall: `touch ${join(local.home, "ran")}` },
    }),
  });
  const tarball = join(folder, execFileSync("npm", ["pack", "--silent"], { cwd: folder, encoding: "utf8" }).trim());
  const registry = createServer((request, response) => {
    const dist = { tarball: `${address}/boxed-plugin.tgz` };
    const versions = { "1.2.3": { name: "boxed-plugin", version: "1.2.3", dist } };
    if (request.url?.endsWith(".tgz")) createReadStream(tarball).pipe(response);
    else response.end(JSON.stringify({ name: "boxed-plugin", "dist-tags": { latest: "1.2.3" }, versions }));
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void registry.close());
  await once(registry, "listening");
  const address = `http://127.0.0.1:${(registry.address() as AddressInfo).port}`;
  await writeFile(join(local.home, ".npmrc"), `registry=${address}\n`);
  vi.stubEnv("HOME", local.home);

  const plugin = await daemon.installPluginSource({ source: "npm:boxed-plugin@^1" });
  vi.unstubAllEnvs();
  const npm = { packageName: "boxed-plugin", requestedSpec: "boxed-plugin@^1", version: "1.2.3" };
  expect(plugin).toMatchObject({ id: "boxed", status: "running", npm, installation: { currentRevision: "1.2.3" } });
  await expect(readFile(join(local.home, "ran"))).rejects.toThrow("ENOENT");
});
