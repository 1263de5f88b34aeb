import type { DaemonClient } from "@/client/daemon-client";
import type { DaemonAuthFailureReason } from "@/client/errors";
import type { ActiveConnection, HostConnectionMachineState } from "./connection-machine";

export type HostConnectionStatus = "connecting" | "online" | "offline" | "error";

export type AgentDirectoryStatus =
  | "idle"
  | "initial_loading"
  | "revalidating"
  | "ready"
  | "error_before_first_success"
  | "error_after_ready";

/** What the last look at a connection showed; the latency in ms. */
export type ConnectionProbeResult =
  | { status: "available"; latencyMs: number }
  | { status: "pending" | "unavailable"; latencyMs: null };

/** Another daemon than the host's own, where the host should be: its data was reset, or its address is someone else's. */
export interface OtherDaemon {
  connectionId: string;
  serverId: string;
  hostname: string | null;
}

/** All that screens know of how a host is connected. Never changed in place, so it can be kept and compared. */
export interface HostRuntimeSnapshot {
  serverId: string;
  connectionStatus: HostConnectionStatus;
  activeConnectionId: string | null;
  activeConnection: ActiveConnection | null;
  /** Why the status is "error". */
  lastError: string | null;
  /** Null while not online. */
  lastOnlineAt: string | null;
  /** Null while it has not been connected yet, and once it has been given up. */
  client: DaemonClient | null;
  /** Grows with every new client. */
  clientGeneration: number;
  /** Grows whenever the host comes online. With `clientGeneration` it names one unbroken time of one client. */
  connectionEpoch: number;
  /** Why the daemon refused the password. */
  authFailureReason: DaemonAuthFailureReason | null;
  /** Whether the daemon has refused the last attempt for its protocol: it is much older or newer than the app. */
  isIncompatible: boolean;
  /** Found by the last look at its connection. */
  otherDaemon: OtherDaemon | null;
  /** By connection id. May still hold connections that the host no longer has. */
  probeByConnectionId: ReadonlyMap<string, ConnectionProbeResult>;
  agentDirectoryStatus: AgentDirectoryStatus;
  agentDirectoryError: string | null;
  hasEverLoadedAgentDirectory: boolean;
  /** Why the host could not tell of its workspaces when it was last asked. It is asked again by itself. */
  workspaceDirectoryError: string | null;
}

export function createHostRuntimeSnapshot(serverId: string): HostRuntimeSnapshot {
  return {
    serverId,
    connectionStatus: "connecting",
    activeConnectionId: null,
    activeConnection: null,
    lastError: null,
    lastOnlineAt: null,
    client: null,
    clientGeneration: 0,
    connectionEpoch: 0,
    authFailureReason: null,
    isIncompatible: false,
    otherDaemon: null,
    probeByConnectionId: new Map(),
    agentDirectoryStatus: "idle",
    agentDirectoryError: null,
    hasEverLoadedAgentDirectory: false,
    workspaceDirectoryError: null,
  };
}

export function toSnapshotConnectionPatch(state: HostConnectionMachineState) {
  const isBooting = state.tag === "booting";
  return {
    connectionStatus: isBooting ? "connecting" : state.tag,
    activeConnectionId: isBooting ? null : state.activeConnectionId,
    activeConnection: isBooting ? null : state.activeConnection,
    lastError: state.tag === "error" ? state.message : null,
    lastOnlineAt: state.tag === "online" ? state.lastOnlineAt : null,
  } satisfies Partial<HostRuntimeSnapshot>;
}

export function isHostRuntimeConnected(snapshot: HostRuntimeSnapshot | null): boolean {
  return snapshot?.connectionStatus === "online";
}

/** Whether the host's list of agents is still to come, or to be renewed. */
export function isHostRuntimeDirectoryLoading(snapshot: HostRuntimeSnapshot | null): boolean {
  if (!snapshot) return true;
  const { agentDirectoryStatus, hasEverLoadedAgentDirectory, connectionStatus } = snapshot;
  if (agentDirectoryStatus === "initial_loading" || agentDirectoryStatus === "revalidating") return true;
  return !hasEverLoadedAgentDirectory && (connectionStatus === "connecting" || connectionStatus === "online");
}
