/*
 * Takes one host through its whole life against a small store in memory: unknown, disconnected,
 * connected, given another client, and at last the plugin stopped. Each step checks which error a
 * call gives and whether an API obtained earlier still works.
 */
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { createHostRuntimeSnapshot, type HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { createPluginHosts } from "./plugin-hosts";

/** Like the real one, it can only be called on itself. */
class PrivateClient {
  readonly #agents = { entries: [] };
  fetchAgents = () => Promise.resolve(this.#agents);
}
/**
 * Each call makes another object, which is how a new connection is told from the old one.
 */
const createClient = () => new PrivateClient() as unknown as DaemonClient;

function createStore() {
  const runtimes = new Map<string, HostRuntimeSnapshot>();
  const listeners = new Set<() => void>();
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };
  // Both subscriptions share one set. The same function given to both is held once, so each change
  // calls it once.
  return {
    listeners,
    getHosts: () =>
      [...runtimes.keys()].map((serverId) => ({ serverId, label: serverId.toUpperCase() }) as HostProfile),
    getSnapshot: (serverId: string) => runtimes.get(serverId) ?? null,
    subscribeAll: subscribe,
    subscribeHostList: subscribe,
    // Starts from a fresh snapshot each time: what is not given goes back to its default and is
    // not kept from the last call.
    set(serverId: string, changed: Partial<HostRuntimeSnapshot>) {
      runtimes.set(serverId, { ...createHostRuntimeSnapshot(serverId), ...changed });
      for (const listener of listeners) listener();
    },
  };
}

test("a host's API is good for one connection, and every call is checked", async () => {
  const store = createStore();
  const plugin = new AbortController();
  const hosts = createPluginHosts(store, plugin.signal);
  const heard = vi.fn<() => void>();
  hosts.subscribe(heard);
  expect(() => hosts.ravAvivaClient("a")).toThrow("Unknown Ruvak host: a");
  store.set("a", {});
  expect(() => hosts.ravAvivaClient("a")).toThrow("Ruvak host is disconnected: a");
  const client = createClient();
  store.set("a", { connectionStatus: "online", client });
  store.set("a", { connectionStatus: "online", client, connectionEpoch: 2 });
  // Three changes, two calls: the host appears, then goes online. The third alters only
  // connectionEpoch, which is not in the list's entries.
  expect(heard).toHaveBeenCalledTimes(2);
  expect(hosts.getSnapshot()).toEqual([{ serverId: "a", label: "A", status: "online" }]);

  const first = hosts.ravAvivaClient("a");
  expect(hosts.ravAvivaClient("a")).toBe(first);
  expect(await first.agents.list()).toEqual({ entries: [] });
  // The client is the same, so the API is kept and only its calls fail. Another client, as below,
  // ends it for good.
  store.set("a", { connectionStatus: "offline", client });
  await expect(first.agents.list()).rejects.toThrow("Ruvak host is disconnected: a");
  store.set("a", { connectionStatus: "online", client: createClient() });
  await expect(first.agents.list()).rejects.toThrow("Ruvak client is released: a");

  const second = hosts.ravAvivaClient("a");
  await second.dispose();
  await expect(second.agents.list()).rejects.toThrow("released");
  const third = hosts.ravAvivaClient("a");
  plugin.abort();
  await expect(third.agents.list()).rejects.toThrow("released");
  expect(() => hosts.ravAvivaClient("a")).toThrow("Plugin has stopped");
  expect(store.listeners.size).toBe(0);
});
