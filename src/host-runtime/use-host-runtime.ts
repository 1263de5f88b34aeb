import { dequal } from "dequal";
import { useMemo, useSyncExternalStore } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import type { ActiveConnection } from "./connection/connection-machine";
import {
  isHostRuntimeConnected,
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

/** The way by which the host is reached at the moment. */
export function useHostRuntimeActiveConnection(serverId: string): ActiveConnection | null {
  return useHostValue(serverId, (snapshot) => snapshot?.activeConnection ?? null);
}

/**
 * How long the last answer over one of the host's connections took, in ms; "available" when it answered, but the time
 * is not known.
 */
export function useHostRuntimeLatency(
  serverId: string,
  connectionId: string,
): number | "pending" | "available" | "unavailable" {
  return useHostValue(serverId, (snapshot) => {
    const probe = snapshot?.probeByConnectionId.get(connectionId);
    return probe?.latencyMs ?? probe?.status ?? "pending";
  });
}

export function useHostRuntimeLastError(serverId: string): string | null {
  return useHostValue(serverId, (snapshot) => snapshot?.lastError ?? null);
}

/** Why the host, though it is there, could not tell of its workspaces. */
export function useHostRuntimeWorkspaceDirectoryError(serverId: string): string | null {
  return useHostValue(serverId, (snapshot) => snapshot?.workspaceDirectoryError ?? null);
}

export function useHostRuntimeAgentDirectoryStatus(serverId: string): AgentDirectoryStatus {
  return useHostValue(serverId, (snapshot) => snapshot?.agentDirectoryStatus ?? "idle");
}

/**
 * Reads the same of several hosts, and gives the same list while all of it is equal. Callers keep `serverIds` for as long
 * as they are the same, and `read` for ever.
 */
export function useHostValues<Value>(
  serverIds: readonly string[],
  read: (snapshot: HostRuntimeSnapshot | null, serverId: string) => Value,
): readonly Value[] {
  const store = getHostRuntimeStore();
  const readAll = useMemo(() => {
    let held: readonly Value[] = [];
    return () => {
      const values = serverIds.map((serverId) => read(store.getSnapshot(serverId), serverId));
      held = dequal(held, values) ? held : values;
      return held;
    };
  }, [serverIds, read, store]);
  return useSyncExternalStore((listener) => store.subscribeAll(listener), readAll);
}

/** By server id. */
export function useHostRuntimeConnectionStatuses(
  serverIds: readonly string[],
): ReadonlyMap<string, HostConnectionStatus> {
  const statuses = useHostValues(serverIds, connectionStatusOf);
  return new Map(serverIds.map((serverId, index) => [serverId, statuses[index]!]));
}
