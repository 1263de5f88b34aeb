import { useSyncExternalStore } from "react";
import { nameHost } from "./hosts/host-names";
import type { HostProfile } from "./hosts/host-profile";
import { getHostRuntimeStore } from "./store/get-host-runtime-store";
import type { HostRuntimeStore } from "./store/host-runtime-store";

function useHostList<Value>(read: (store: HostRuntimeStore) => Value): Value {
  const store = getHostRuntimeStore();
  return useSyncExternalStore(
    (listener) => store.subscribeHostList(listener),
    () => read(store),
  );
}

/** The saved hosts. There is none until the registry is ready. */
export function useHosts(): readonly HostProfile[] {
  return useHostList((store) => store.getHosts());
}

/** The saved host with that id; null when there is none. */
export function useHostProfile(serverId: string): HostProfile | null {
  return useHostList((store) => store.getHosts().find((host) => host.serverId === serverId) ?? null);
}

/** What the host is called where nothing else says which one it is: see `nameHost`. */
export function useHostName(serverId: string): string {
  return useHostList((store) => nameHost(store.getHosts(), serverId));
}

export function useHostRegistryStatus(): "loading" | "ready" {
  return useHostList((store) => store.getHostRegistryStatus());
}

export function useHostRegistryLoaded(): boolean {
  return useHostList((store) => store.isHostRegistryLoaded());
}

/** Whether a daemon may still be found that was never added. */
export function useIsLookingForHosts(): boolean {
  return useHostList((store) => !store.hasBooted());
}

/** Whether the daemon that has served the page waits for a password before it can be saved. */
export function useDoesPageWantPassword(): boolean {
  return useHostList((store) => store.doesPageWantPassword());
}

/** What screens do with saved hosts; always the same record. */
export function useHostMutations(): HostRuntimeStore {
  return getHostRuntimeStore();
}
