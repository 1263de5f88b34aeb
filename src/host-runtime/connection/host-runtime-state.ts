import { dequal } from "dequal";
import { Listeners } from "@/base/listeners";
import type { DaemonClient } from "@/client/daemon-client";
import {
  nextConnectionMachineState,
  type HostConnectionEvent,
  type HostConnectionMachineState,
} from "./connection-machine";
import {
  createHostRuntimeSnapshot,
  isHostRuntimeConnected,
  toSnapshotConnectionPatch,
  type HostRuntimeSnapshot,
} from "./host-runtime-snapshot";

type Patch = Partial<HostRuntimeSnapshot>;

/** The state of a host's connection. Listeners are called at once, and only when something has changed. */
export class HostRuntimeState {
  readonly #listeners = new Listeners();
  #machine: HostConnectionMachineState = { tag: "booting" };
  #snapshot: HostRuntimeSnapshot;

  constructor(serverId: string) {
    this.#snapshot = createHostRuntimeSnapshot(serverId);
  }

  getSnapshot(): HostRuntimeSnapshot {
    return this.#snapshot;
  }

  getClient(): DaemonClient | null {
    return this.#snapshot.client;
  }

  subscribe(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  markStartupError(message: string): void {
    this.applyConnectionEvent({ type: "connect_failed", message });
  }

  markAgentDirectorySyncLoading(): void {
    const agentDirectoryStatus = this.#snapshot.hasEverLoadedAgentDirectory ? "revalidating" : "initial_loading";
    this.updateSnapshot({ agentDirectoryStatus, agentDirectoryError: null });
  }

  markAgentDirectorySyncReady(): void {
    this.updateSnapshot({
      agentDirectoryStatus: "ready",
      agentDirectoryError: null,
      hasEverLoadedAgentDirectory: true,
    });
  }

  markAgentDirectorySyncError(message: string): void {
    const { hasEverLoadedAgentDirectory } = this.#snapshot;
    const agentDirectoryStatus = hasEverLoadedAgentDirectory ? "error_after_ready" : "error_before_first_success";
    this.updateSnapshot({ agentDirectoryStatus, agentDirectoryError: message });
  }

  /** Null once the host has told of them. */
  markWorkspaceDirectory(workspaceDirectoryError: string | null): void {
    this.updateSnapshot({ workspaceDirectoryError });
  }

  /** Takes an event in and tells what follows from it, in one change with the patch that belongs to it. */
  protected applyConnectionEvent(event: HostConnectionEvent, patch: Patch = {}): void {
    this.#machine = nextConnectionMachineState({ state: this.#machine, event });
    const isNewlyOnline = this.#machine.tag === "online" && !isHostRuntimeConnected(this.#snapshot);
    // A new client counts, but is no news by itself.
    if (event.type === "select_connection") {
      this.#snapshot = { ...this.#snapshot, clientGeneration: this.#snapshot.clientGeneration + 1 };
    }
    this.updateSnapshot({
      ...toSnapshotConnectionPatch(this.#machine),
      ...(isNewlyOnline && { connectionEpoch: this.#snapshot.connectionEpoch + 1 }),
      ...(this.#machine.tag !== "online" && { workspaceDirectoryError: null }),
      ...(event.type === "client_state" && this.#buildAgentDirectoryStatusPatch()),
      ...patch,
    });
  }

  /** What is equal stays the same object, and when everything is, no listener is called. */
  protected updateSnapshot(patch: Patch): void {
    const changes = Object.entries(patch).filter(([name, value]) => {
      const current = this.#snapshot[name as keyof HostRuntimeSnapshot];
      // Clients lead to each other and back, so they must not be looked into.
      return name === "client" ? value !== current : !dequal(value, current);
    });
    if (changes.length > 0) this.#publish(Object.fromEntries(changes));
  }

  protected changeServerId(serverId: string): void {
    this.#publish({ serverId });
  }

  #publish(changes: Patch): void {
    this.#snapshot = { ...this.#snapshot, ...changes };
    this.#listeners.call();
  }

  /** Until the agents have come once, the connection says what to show in their place. */
  #buildAgentDirectoryStatusPatch(): Patch {
    if (this.#snapshot.hasEverLoadedAgentDirectory) return {};
    const { tag } = this.#machine;
    if (tag === "error") {
      return { agentDirectoryStatus: "error_before_first_success", agentDirectoryError: this.#machine.message };
    }
    const isLoading = tag === "connecting" || tag === "online";
    return { agentDirectoryStatus: isLoading ? "initial_loading" : "idle", agentDirectoryError: null };
  }
}
