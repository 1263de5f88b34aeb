/*
 * Takes plugins from source files through a local daemon to what React draws. A test writes plugin
 * folders, `showPlugins` connects, follows the host and installs them, and `Surfaces` draws the
 * first surface of each within the app's boundaries. The tests then change a file, the
 * configuration, the settings or the connection and wait for the screen to follow, because the
 * news arrives asynchronously.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import "@/ui/register-themes";
import type { DaemonClient } from "@/client/daemon-client";
import { hostWorks } from "@/host-runtime/session/host-work";
import { PluginRuntimeBoundary } from "../boundaries/plugin-runtime-boundary";
import { SurfaceErrorBoundary } from "../boundaries/surface-error-boundary";
import type { PluginSurfaceProps } from "../records/component-props";
import { useInstalledPlugins } from "../registry/use-installed-plugins";
import { syncPluginCatalogs } from "./sync-plugin-catalogs";

// Plugins in a folder of a real host, drawn by the app.

// All 2,500 of them would take their time.
vi.mock("lucide-react-native/icons", () => ({ Star: () => null }));

vi.stubGlobal("WebSocket", WebSocket); // That of the DOM here can't reach the daemon.
const local = prepareLocalDaemon();
const noProps = {} as PluginSurfaceProps;

/**
 * Calling it again with the same id overwrites the files, which is how the tests save a change.
 * The returned folder is what gets installed as the plugin's source.
 */
async function writePlugin(id: string, client: string, host?: string): Promise<string> {
  const folder = join(local.home, id);
  await mkdir(folder, { recursive: true });
  // Without host code the manifest has no `host` entry at all, as spreading `undefined` adds
  // nothing.
  const manifest = { id, client: "client.jsx", ...(host && { host: "host.js" }) };
  await writeFile(join(folder, "plugin.json"), JSON.stringify(manifest));
  if (host) await writeFile(join(folder, "host.js"), host);
  await writeFile(join(folder, "client.jsx"), client);
  return folder;
}

/** The first surface of each plugin. */
function Surfaces({ client }: { client: DaemonClient }) {
  // Expects each plugin to have added a surface during its setup. The key is the plugin's id, so a
  // new run of one plugin leaves the others mounted with their state. The error boundary stands
  // outside, so that it also catches what fails in the runtime boundary.
  return useInstalledPlugins().map((plugin) => {
    const Surface = plugin.surfaces[0]!.Component;
    return (
      <SurfaceErrorBoundary key={plugin.id} installation={plugin} Surface={Surface}>
        <PluginRuntimeBoundary plugin={plugin} client={client}>
          <Surface {...noProps} />
        </PluginRuntimeBoundary>
      </SurfaceErrorBoundary>
    );
  });
}

async function showPlugins(folders: string[]) {
  const client = await local.connect();
  await client.patchDaemonConfig({ pluginsEnabled: true, plugins: {} });
  // This call and the next each return what undoes them, and it runs when the test ends, whether
  // it passed or not.
  onTestFinished(syncPluginCatalogs());
  onTestFinished(hostWorks.follow({ serverId: "host", client }));
  render(<Surfaces client={client} />);
  // Installed one after another when the app is already drawn, so the plugins have to arrive as
  // changes to the catalog.
  for (const source of folders) await client.installPluginSource({ source });
  return client;
}

/**
 * The count lives in the component's state alone, so a remount would put it back to 0.
 */
const counter = `
  import { useState } from "react";
  import { Text } from "react-native";
  function Counter() {
    const [count, setCount] = useState(0);
    return <Text onPress={() => setCount(count + 1)}>Pressed {count}</Text>;
  }
  export default (plugin) => { plugin.addSurface("a", Counter); return () => {}; };`;
/**
 * The word is placed as an expression: `'Hello'` needs its own quotes, and `missing.word` throws
 * when the surface is drawn, not during setup.
 */
const say = (word: string) => `
  import { Text } from "react-native";
  export default (plugin) => { plugin.addSurface("a", () => <Text>{${word}}</Text>); return () => {}; };`;

test("a saved file is on screen at once, and costs no other plugin its state", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {}); // React says again what the boundary has caught.
  const greeter = await writePlugin("greeter", say("'Hello'"));
  await showPlugins([await writePlugin("counter", counter), greeter]);
  await screen.findByText("Hello");
  // Moves the count to 1, which is looked for after the other plugin has been saved three times.
  fireEvent.click(await screen.findByText("Pressed 0"));

  await writePlugin("greeter", say("'Good day'"));
  await screen.findByText("Good day");
  await writePlugin("greeter", say("missing.word"));
  await screen.findByText("Plugin failed: missing is not defined");
  // A failed surface must recover by itself once a working file is saved.
  await writePlugin("greeter", say("'Better'"));
  await screen.findByText("Better");
  expect(screen.getByText("Pressed 1")).toBeTruthy();
  expect(warn).toHaveBeenCalledWith("[Plugins] Surface render failed", expect.any(Error), expect.any(String));
  vi.restoreAllMocks();
});

/**
 * The body becomes that of the surface. `fail` throws `undefined`, so whatever reports the failure
 * can't count on an error object with a message.
 */
const failing = (body: string) => `
  import { Component, use, useEffect, useLayoutEffect, useSyncExternalStore } from "react";
  import { Text } from "react-native";
  const fail = () => { throw undefined; };
  class Leaving extends Component { componentWillUnmount() { fail(); } render() { return null; } }
  function Surface() { ${body} }
  export default (plugin) => { plugin.addSurface("a", Surface); return () => {}; };`;

test("whatever a plugin throws, and whenever, costs its own place alone", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Maps the body of a surface to the text it should lead to. The first four fail while they are
  // on screen and show a message. The promise never settles, so that row looks only for the text
  // standing beside. The last three draw normally and fail when they are removed; the ref does so
  // because React calls it with `null` if it returned no cleanup function.
  const shown: Record<string, RegExp> = {
    "throw null": /failed: null/,
    "throw Object.assign(new Error(), { message: { a: 1 } })": /failed: {"a":1}/,
    "throw Object.create(null)": /failed: {}/,
    "useEffect(fail)": /failed: undefined/,
    "use(new Promise(() => {}))": /^Beside$/,
    "useEffect(() => fail, []); useLayoutEffect(() => fail, []); return <Text>Effects</Text>": /^Effects$/,
    "useSyncExternalStore(() => fail, () => 1); return <><Leaving /><Text>Others</Text></>": /^Others$/,
    "return <Text ref={(text) => text.id}>Ref</Text>": /^Ref$/,
  };
  render("Beside");
  const folders = Object.keys(shown).map((body, index) => writePlugin(`failing-${index}`, failing(body)));
  const client = await showPlugins(await Promise.all(folders));
  for (const text of Object.values(shown)) await screen.findByText(text);
  // Takes all the surfaces away together, which sets off the failures that wait for removal.
  await client.patchDaemonConfig({ pluginsEnabled: false });
  // The exact text shows two things: no surface or message is left, and what stood beside them has
  // survived.
  await vi.waitFor(() => expect(document.body.textContent).toBe("Beside"));
  vi.restoreAllMocks();
});

test("plugins leave with the connection, and come back by themselves", async () => {
  await showPlugins([await writePlugin("greeter", say("'Hello'"))]);
  await screen.findByText("Hello");
  const connect = Promise.withResolvers<void>();
  // Holds back the answer to the catalog request alone. Otherwise the plugins could be back before
  // their absence was seen.
  local.daemon.host.faults.beforeRequest = ({ type }) =>
    type === "plugin.catalog.get.request" ? connect.promise : undefined;
  act(() => local.daemon.sessions.drop());
  await vi.waitFor(() => expect(screen.queryByText("Hello")).toBeNull());
  // Lets the catalog through; nothing is installed again, so the plugin returns by the
  // reconnection alone.
  connect.resolve();
  await screen.findByText("Hello");
});

// The hook is called inside the surface, so it depends on what `PluginRuntimeBoundary` provides.
// No workspace is called `none`, so the surface takes the second branch.
test("a surface reads what the app knows of the host's workspaces", async () => {
  const reader = `
    import { useWorkspace } from "@ravaviva/plugin/client";
    import { Text } from "react-native";
    export default (plugin) => {
      plugin.addSurface("a", () => <Text>{useWorkspace("none") ? "There" : "No such workspace"}</Text>);
      return () => {};
    };`;
  await showPlugins([await writePlugin("reader", reader)]);
  expect(await screen.findByText("No such workspace")).toBeTruthy();
});

// Both halves of the plugin import the same `look.js`, so they agree on the id and the schema. The
// host half supplies the first values, a size of 1.
test("settings that lie on the host follow every change, and a save over a newer one is refused", async () => {
  const settings = `
    import { defineSettings } from "@ravaviva/plugin";
    import { z } from "zod";
    export const look = defineSettings({
      id: "look", scope: "host", version: 1, schema: z.object({ size: z.number().max(9, "Too large") }),
    });`;
  const folder = await writePlugin(
    "looks",
    `
    import { useSettings } from "@ravaviva/plugin/client";
    import { Text } from "react-native";
    import { look } from "./look.js";
    function Look() {
      const { status, values, revision, saveError, save, reset, reload } = useSettings(look);
      if (status !== "ready") return null;
      return <>
        <Text>Size {values.size} {saveError}</Text>
        <Text onPress={() => save({ size: values.size + 4 }, revision)}>Larger</Text>
        <Text onPress={() => { save({ size: 0 }, "0"); reload(); }}>As at first</Text>
        <Text onPress={reset}>Reset</Text>
      </>;
    }
    export default (plugin) => { plugin.addSurface("a", Look); return () => {}; };`,
    `import { look } from "./look.js"; export default (host) => void host.settings(look, { size: 1 });`,
  );
  // `writePlugin` doesn't know this file, and both halves import it, so it must be there before
  // the plugin is installed.
  await writeFile(join(folder, "look.js"), settings);
  const client = await showPlugins([folder]);
  await screen.findByText("Size 1");
  // Adds 4 to the size of 1 and sends the revision that was read along with it.
  fireEvent.click(screen.getByText("Larger"));
  await screen.findByText("Size 5");
  // Saves with revision `"0"`, which is out of date after the save before. The size stays 5, and
  // the refusal is still shown although a reload follows at once.
  fireEvent.click(screen.getByText("As at first"));
  await screen.findByText(/^Size 5 .*changed meanwhile/);
  // Writes past the surface, as another client would. Revision `"1"` is accepted here because only
  // one save has succeeded so far; the refused one didn't count.
  await client.invokePluginRpc("looks", "settings.look.write", { revision: "1", values: { size: 7 } });
  await screen.findByText(/^Size 7/);
  // 7 and 4 make 11, over the limit of 9, so the schema's own message appears and the size stays
  // 7.
  fireEvent.click(screen.getByText("Larger"));
  await screen.findByText("Size 7 Too large");
  // Goes back to the values the host half gave, not to the ones last saved.
  fireEvent.click(screen.getByText("Reset"));
  expect(await screen.findByText("Size 1")).toBeTruthy();
});
