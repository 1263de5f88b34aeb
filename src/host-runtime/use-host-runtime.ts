import { useMemo, useSyncExternalStore } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import { preserveMapIdentity } from "@/session/preserve-identity";
import {
  isHostRuntimeConnected,
  isHostRuntimeDirectoryLoading,
  type AgentDirectoryStatus,
  type HostConnectionStatus,
  type HostRuntimeSnapshot,
} from "./connection/host-runtime-snapshot";
import { getHostRuntimeStore } from "./store/get-host-runtime-store";

/** Draws anew only when what is read changes. The host need not be there yet, or any more: then the snapshot is null. */
function useHostValue<Value>(serverId: string, read: (snapshot: HostRuntimeSnapshot | null) => Value): Value {
  const store = getHostRuntimeStore();
  return useSyncExternalStore(
    (listener) => store.subscribe(serverId, listener),
    () => read(store.getSnapshot(serverId)),
  );
}

const connectionStatusOf = (snapshot: HostRuntimeSnapshot | null) => snapshot?.connectionStatus ?? "connecting";

export function useHostRuntimeSnapshot(serverId: string): HostRuntimeSnapshot | null {
  return useHostValue(serverId, (snapshot) => snapshot);
}

export function useHostRuntimeClient(serverId: string): DaemonClient | null {
  return useHostValue(serverId, (snapshot) => snapshot?.client ?? null);
}

export function useHostRuntimeIsConnected(serverId: string): boolean {
  return useHostValue(serverId, isHostRuntimeConnected);
}

export function useHostRuntimeConnectionStatus(serverId: string): HostConnectionStatus {
  return useHostValue(serverId, connectionStatusOf);
}

export function useHostRuntimeLastError(serverId: string): string | null {
  return useHostValue(serverId, (snapshot) => snapshot?.lastError ?? null);
}

export function useHostRuntimeAgentDirectoryStatus(serverId: string): AgentDirectoryStatus {
  return useHostValue(serverId, (snapshot) => snapshot?.agentDirectoryStatus ?? "idle");
}

export function useHostRuntimeIsDirectoryLoading(serverId: string): boolean {
  return useHostValue(serverId, isHostRuntimeDirectoryLoading);
}

/** By server id. Callers keep their list for as long as it is the same. */
export function useHostRuntimeConnectionStatuses(
  serverIds: readonly string[],
): ReadonlyMap<string, HostConnectionStatus> {
  const store = getHostRuntimeStore();
  const read = useMemo(() => {
    let statuses: ReadonlyMap<string, HostConnectionStatus> = new Map();
    return () => {
      const entries = serverIds.map((serverId) => [serverId, connectionStatusOf(store.getSnapshot(serverId))] as const);
      statuses = preserveMapIdentity(statuses, new Map(entries));
      return statuses;
    };
  }, [serverIds, store]);
  return useSyncExternalStore((listener) => store.subscribeAll(listener), read);
}
