/*
 * Gives one plugin the list of saved hosts and, for each connected one, an API tied to its current
 * client. Every change in the store runs refresh, which first releases APIs whose host or client
 * is gone and then publishes the list if it differs. Calls through an API are checked again when
 * made, since the connection may have changed since it was handed out. The signal's abort
 * unsubscribes from the store and releases all that is held.
 */
import { Listeners } from "@/base/listeners";
import type { DaemonClient } from "@/client/daemon-client";
import { createRuvakApi, type RuvakApi } from "@/client/plugin-api/ruvak-api";
import { nameHost } from "@/host-runtime/hosts/host-names";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import {
  isHostRuntimeConnected,
  type HostConnectionStatus,
  type HostRuntimeSnapshot,
} from "@/host-runtime/connection/host-runtime-snapshot";

export interface PluginHostEntry {
  serverId: string;
  label: string;
  status: HostConnectionStatus;
}

export interface PluginHosts {
  /** The saved hosts; the same list until something of it changes. */
  getSnapshot: () => readonly PluginHostEntry[];
  subscribe: (listener: () => void) => () => void;
  /** Throws while the host is not connected. What it gives is of use until the host gets another connection. */
  ravAvivaClient: (serverId: string) => RuvakApi;
}

/** What it reads of the app's host runtime. */
export interface HostStore {
  getHosts: () => readonly HostProfile[];
  getSnapshot: (serverId: string) => HostRuntimeSnapshot | null;
  subscribeAll: (listener: () => void) => () => void;
  subscribeHostList: (listener: () => void) => () => void;
}

interface HeldApi {
  client: DaemonClient;
  api: RuvakApi;
  lifetime: AbortController;
}

/** All hosts, for one plugin. Everything that it has handed out ends with the signal. */
export function createPluginHosts(store: HostStore, signal: AbortSignal): PluginHosts {
  const listeners = new Listeners();
  const held = new Map<string, HeldApi>();
  let snapshot = readHosts(store);

  function release(serverId: string): void {
    const { lifetime } = held.get(serverId) ?? {};
    held.delete(serverId);
    lifetime?.abort();
  }

  function refresh(): void {
    const saved = new Set(store.getHosts().map(({ serverId }) => serverId));
    // Only another client, or a host no longer saved, ends an API. One whose host goes offline
    // with the same client stays held and works again once it is back online.
    for (const [serverId, { client }] of held) {
      if (!saved.has(serverId) || store.getSnapshot(serverId)?.client !== client) release(serverId);
    }
    const hosts = readHosts(store);
    // readHosts makes new objects each time, so the contents are compared. Keeping the old array
    // gives readers the same reference until something shown has changed.
    if (JSON.stringify(hosts) === JSON.stringify(snapshot)) return;
    snapshot = hosts;
    listeners.call();
  }

  function findClient(serverId: string): DaemonClient {
    if (signal.aborted) throw new Error("Plugin has stopped");
    if (!store.getHosts().some((host) => host.serverId === serverId))
      throw new Error(`Unknown Ruvak host: ${serverId}`);
    const runtime = store.getSnapshot(serverId);
    if (!isHostRuntimeConnected(runtime) || !runtime?.client)
      throw new Error(`Ruvak host is disconnected: ${serverId}`);
    return runtime.client;
  }

  function ravAvivaClient(serverId: string): RuvakApi {
    const client = findClient(serverId);
    const known = held.get(serverId);
    if (known?.client === client) return known.api;
    // Ends the API of an earlier client, in case this call comes before refresh has seen the
    // change.
    release(serverId);
    const lifetime = new AbortController();
    const guarded = guardClient(client, () => {
      if (lifetime.signal.aborted) throw new Error(`Ruvak client is released: ${serverId}`);
      if (findClient(serverId) !== client)
        throw new Error(`Ruvak connection changed; call ravAvivaClient again: ${serverId}`);
    });
    const own = createRuvakApi(guarded, { signal: lifetime.signal });
    const api: RuvakApi = {
      ...own,
      dispose() {
        // An old API may be disposed of after a newer one took its place, and must not remove that
        // one from the map.
        if (held.get(serverId)?.api === api) held.delete(serverId);
        lifetime.abort();
        return own.dispose();
      },
    };
    held.set(serverId, { client, api, lifetime });
    return api;
  }

  // A signal that is already aborted sends no further event, so subscriptions made now would never
  // end.
  if (!signal.aborted) {
    const stops = [store.subscribeAll(refresh), store.subscribeHostList(refresh)];
    const stop = () => {
      for (const end of stops) end();
      for (const serverId of held.keys()) release(serverId);
    };
    signal.addEventListener("abort", stop, { once: true });
  }
  return {
    getSnapshot: () => snapshot,
    subscribe: (listener) => (signal.aborted ? () => {} : listeners.add(listener)),
    ravAvivaClient,
  };
}

function readHosts(store: HostStore): readonly PluginHostEntry[] {
  const hosts = store.getHosts();
  return hosts.map(({ serverId }) => {
    // A saved host that has no runtime yet is listed as offline.
    const status = store.getSnapshot(serverId)?.connectionStatus ?? "offline";
    return { serverId, label: nameHost(hosts, serverId), status };
  });
}

/** Has every call checked when it is made. Methods run on the client itself, since no other object has its private fields. */
function guardClient(client: DaemonClient, check: () => void): DaemonClient {
  // Only functions are checked; other properties are given as they are. Each read of a method
  // makes a new wrapper, so two reads of the same method are not equal.
  return new Proxy(client, {
    get(target, name) {
      const value: unknown = Reflect.get(target, name, target);
      if (typeof value !== "function") return value;
      return (...args: unknown[]): unknown => {
        check();
        return Reflect.apply(value, target, args);
      };
    },
  });
}
