/*
 * Runs the registry against a fake engine that logs starts and stops, and checks what is
 * restarted, how long errors stay, what disposal ends and how a plugin's cache behaves offline.
 * createRegistry gives each test its own registry and log, so no state passes between them.
 */
import { onlineManager } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { DaemonClient } from "@/client/daemon-client";
import type { InstalledPlugin } from "../records/installed-plugin";
import { PluginRegistry, type PluginEngine } from "./plugin-registry";

const client = new DaemonClient({ url: "ws://127.0.0.1", clientId: "test" }); // Never connected.
const entry = (id: string, clientBundle = "1", ruvak?: string) => ({ id, clientBundle, requirements: { ruvak } });

function createRegistry() {
  const registry = new PluginRegistry();
  const log: string[] = [];
  const running = () => registry.getSnapshot().map(({ serverId, id }) => `${serverId}/${id}`);
  const engine: PluginEngine = {
    assertCompatible() {},
    start(plugin) {
      if (plugin.clientBundle === "broken") throw new Error("It is broken");
      log.push(`start ${plugin.id}`);
      // Notes what the registry still shows at the moment of cleanup, which proves that the plugin
      // had left the snapshot before.
      plugin.cleanup = async () => void log.push(`stop ${plugin.id}, shown: ${running().join(" ")}`);
    },
  };
  const install = (serverId: string, catalog: ReturnType<typeof entry>[], replacePluginId?: string) =>
    registry.installCatalog(serverId, catalog, { client, engine, replacePluginId });
  const find = (id: string) => registry.getSnapshot().find((plugin) => plugin.id === id);
  return { registry, log, running, install, find };
}

test("only what has changed starts anew, and what goes is out of sight before it stops", () => {
  const { log, running, install, find } = createRegistry();
  install("b", [entry("paper"), entry("todos"), entry("empty", ""), entry("paper", "a second one")]);
  const todos = find("todos");
  // The next three installs each restart paper: for a new bundle, for a new requirement, and for
  // the replace id although nothing has changed. The fourth logs nothing, and the last only stops
  // it.
  install("b", [entry("paper", "2"), entry("todos")]);
  install("b", [entry("paper", "2", ">=1"), entry("todos")]);
  install("b", [entry("paper", "2", ">=1"), entry("todos")], "paper");
  install("b", [entry("paper", "2", ">=1"), entry("todos")]);
  install("b", [entry("todos")]);
  expect(find("todos")).toBe(todos);
  const again = ["stop paper, shown: b/todos", "start paper"];
  expect(log).toEqual(["start paper", "start todos", ...again, ...again, ...again, "stop paper, shown: b/todos"]);

  install("b-c", [entry("a")]);
  install("a", [entry("todos")]);
  expect(running()).toEqual(["a/todos", "b-c/a", "b/todos"].toSorted((one, other) => one.localeCompare(other)));
});

test("one that fails says why until it is mended, taken away or its host is gone", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { registry, running, install } = createRegistry();
  const errorOf = (id: string) => registry.getEvaluationError("a", id);
  install("a", [entry("one", "broken"), entry("two", "broken"), entry("three", "broken"), entry("four")]);
  expect(running()).toEqual(["a/four"]);
  expect(errorOf("one")).toBe("It is broken");
  // A bundle that works clears the error of "one". "two" has no bundle now, so it is not tried and
  // keeps its old error. "three" has left the catalog, and its error goes with it.
  install("a", [entry("one"), entry("two", "")]);
  expect([errorOf("one"), errorOf("two"), errorOf("three")]).toEqual([undefined, "It is broken", undefined]);
  registry.removeHost("a");
  expect([errorOf("two"), running()]).toEqual([undefined, []]);
  // One for each broken bundle of the first install; the second install has no failure.
  expect(warn).toHaveBeenCalledTimes(3);
  warn.mockRestore();
});

test("everything that a plugin holds ends with it, once", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { registry, install, find } = createRegistry();
  install("a", [entry("one")]);
  const plugin = find("one") as InstalledPlugin;
  plugin.queryClient.setQueryData(["kept"], 1);
  // Throws right away instead of rejecting. The registry calls it inside a promise's executor, so
  // this ends as a warning too and does not break dispose.
  const cleanup = vi.fn<() => Promise<void>>(() => {
    throw new Error("It fails at once");
  });
  plugin.cleanup = cleanup;
  registry.dispose(plugin);
  // dispose leaves the plugin in its host's list, so this disposes of it a second time, which must
  // not call cleanup again.
  registry.removeHost("a");
  await vi.waitFor(() =>
    expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("a/one"), expect.any(Error)),
  );
  expect(cleanup).toHaveBeenCalledTimes(1);
  expect(plugin.lifetime.signal.aborted).toBe(true);
  expect(plugin.queryClient.getQueryData(["kept"])).toBeUndefined();

  const listener = vi.fn<() => void>();
  registry.subscribe(listener);
  // The host is gone already, so nothing is published.
  registry.removeHost("a");
  expect(listener).not.toHaveBeenCalled();
  warn.mockRestore();
});

test("what a plugin asks its host goes out without internet, too", async () => {
  const { install, find } = createRegistry();
  install("a", [entry("one")]);
  const { queryClient } = find("one")!;
  // By default, React Query pauses a query while offline. This one finishes because the plugin's
  // client sets networkMode to "always".
  onlineManager.setOnline(false);
  try {
    void queryClient.fetchQuery({ queryKey: ["todos"], queryFn: () => "Buy milk" });
    await vi.waitFor(() => expect(queryClient.getQueryData(["todos"])).toBe("Buy milk"));
  } finally {
    onlineManager.setOnline(true);
  }
});
