import { Listeners } from "@/base/listeners";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { ReplicaCache } from "@/replica/cache/replica-cache";
import type { DirectorySync } from "@/replica/directory/directory-sync";
import { projectIconCache } from "@/replica/projects/project-icon-cache";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { getInitKey, rejectInitDeferred } from "@/session/initialization-waits";
import { sessionStore } from "@/session/session-store";
import type { TimelineFetchPlan } from "@/session/timeline/timeline-fetch-plans";
import type { TimelinePage } from "@/session/timeline/timeline-page";
import type { TurnLivenessEvent } from "@/session/timeline/turn-liveness";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { workspaceSetupStore } from "@/session/workspace-setup/setup-store";
import type { HostRuntimeDeps } from "../clients/host-runtime-deps";
import { HostRuntimeController, type ConnectionHandover } from "../connection/host-runtime-controller";
import type { HostRuntimeSnapshot } from "../connection/host-runtime-snapshot";
import type { HostProfile } from "../hosts/host-profile";
import { hostPorts, type HostPorts } from "../session/host-ports";
import { forgetUnsent } from "./forget-unsent";
import { HostRuntime, type DirectoryEvents } from "./host-runtime";
import { createQueueDrain, type MessageSender } from "./queue-drain";

/** What the rooms above do, since nothing down here knows them. */
export interface HostRuntimeCallbacks {
  /** Left out: the app's own. */
  hostPorts?: HostPorts;
  /** Sends what was written while the agent was at work. Left out: as every other message is sent. */
  sendMessage?: MessageSender;
}

export interface HostRuntimesOptions {
  deps: HostRuntimeDeps;
  replicaCache: ReplicaCache;
  callbacks: HostRuntimeCallbacks;
}

/** Everything that runs for the saved hosts, one `HostRuntime` each, and what screens do with their agents. */
export class HostRuntimes {
  protected readonly deps: HostRuntimeDeps;
  readonly #replicaCache: ReplicaCache;
  readonly #callbacks: HostRuntimeCallbacks;
  readonly #runtimes = new Map<string, HostRuntime>();
  /** Also of hosts that are not there yet. */
  readonly #hostListeners = new Map<string, Listeners>();
  readonly #listeners = new Listeners();
  readonly #drainQueue: ReturnType<typeof createQueueDrain>;
  #lastCancellationId = 0;

  constructor({ deps, replicaCache, callbacks }: HostRuntimesOptions) {
    this.deps = deps;
    this.#replicaCache = replicaCache;
    this.#callbacks = callbacks;
    this.#drainQueue = createQueueDrain(callbacks.hostPorts ?? hostPorts, callbacks.sendMessage);
  }

  /** Null for a host that is not saved. */
  getSnapshot(serverId: string): HostRuntimeSnapshot | null {
    return this.#runtimes.get(serverId)?.controller.getSnapshot() ?? null;
  }

  getClient(serverId: string): DaemonClient | null {
    return this.getSnapshot(serverId)?.client ?? null;
  }

  /** The host need not be there yet. */
  subscribe(serverId: string, listener: () => void): () => void {
    const listeners = this.#hostListeners.get(serverId) ?? new Listeners();
    this.#hostListeners.set(serverId, listeners);
    return listeners.add(listener);
  }

  subscribeAll(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  /** Back on screen, connections prove that they still work; on leaving it, nothing stays unwritten. */
  setAppVisible(visible: boolean): void {
    for (const runtime of this.#runtimes.values()) runtime.setVisible(visible);
    if (visible) void this.runProbeCycleNow();
    else void this.#replicaCache.flush();
  }

  /** Tries this host, or all, at once, however long they would still wait. Resolves when that has worked or failed. */
  async runProbeCycleNow(serverId?: string): Promise<void> {
    const runtimes = [...this.#runtimes].filter(([id]) => serverId === undefined || id === serverId);
    await Promise.all(runtimes.map(([, { controller }]) => controller.retryNow()));
  }

  /** Keeps the host's whole directory fresh until the demand is given back. */
  acquireDirectoryDemand(serverId: string): () => void {
    const runtime = this.#runtimes.get(serverId);
    const token = {};
    runtime?.directory.setDemand(token, true);
    return () => runtime?.directory.setDemand(token, false);
  }

  async refreshDirectories(serverId: string): Promise<void> {
    await this.#requireDirectory(serverId).refreshDemand();
  }

  /** Resolves when what the device holds of the agent and its workspace is on screen. */
  async prepareAgentRoute(serverId: string, agentId: string): Promise<void> {
    await this.#requireDirectory(serverId).prepareAgentRoute(agentId);
  }

  async prepareWorkspaceRoute(serverId: string, workspaceId: string): Promise<void> {
    await this.#requireDirectory(serverId).prepareWorkspaceRoute(workspaceId);
  }

  async prepareAgentTimeline(serverId: string, agentId: string): Promise<void> {
    await this.#requireRuntime(serverId).timelineReplica.prepare(agentId);
  }

  // What a host has just answered, so that lists show it before its directory tells the same.

  /** Gives the record as it is held now. */
  acceptAgentSnapshot(serverId: string, agent: AgentSnapshot): AgentSnapshot {
    return this.#requireDirectory(serverId).acceptAgent(agent);
  }

  archiveAgentSnapshot(serverId: string, agentId: string, archivedAt: string): void {
    this.#requireDirectory(serverId).archiveAgent(agentId, archivedAt);
  }

  /** Takes an archiving back that the host refused. */
  restoreAgentSnapshot(serverId: string, agentId: string, agent: AgentSnapshot | null | undefined): void {
    const directory = this.#requireDirectory(serverId);
    if (agent) directory.acceptAgent(agent);
    else directory.removeAgent(agentId);
  }

  acceptWorkspaceSnapshots(serverId: string, workspaces: readonly WorkspaceDescriptor[]): void {
    this.#requireDirectory(serverId).acceptWorkspaces(workspaces);
  }

  acceptProjectSnapshot(serverId: string, project: ProjectDescriptor): void {
    this.#requireDirectory(serverId).acceptProject(project);
  }

  removeWorkspaceSnapshot(serverId: string, workspaceId: string): void {
    this.#requireDirectory(serverId).removeWorkspace(workspaceId);
  }

  applyAgentTurnLiveness(
    serverId: string,
    agentId: string,
    liveness: TurnLivenessEvent | readonly TurnLivenessEvent[],
  ): void {
    this.#runtimes.get(serverId)?.directory.applyAgentTurnLiveness(agentId, liveness);
  }

  /** Shows that the agent is being stopped, until `settleAgentCancellation` is called with the id that this gives. */
  beginAgentCancellation(serverId: string, agentId: string): number {
    const requestId = ++this.#lastCancellationId;
    this.applyAgentTurnLiveness(serverId, agentId, { type: "cancellation_started", requestId });
    return requestId;
  }

  settleAgentCancellation(serverId: string, agentId: string, requestId: number): void {
    this.applyAgentTurnLiveness(serverId, agentId, { type: "cancellation_settled", requestId });
  }

  /** Sends the agent what has waited longest for it, if there is something and it can be sent now. */
  drainQueuedAgentMessage(serverId: string, agentId: string): void {
    void this.#drainQueue(serverId, agentId);
  }

  /** Also puts the page into the timeline. */
  async fetchAgentTimeline(serverId: string, agentId: string, plan: TimelineFetchPlan): Promise<TimelinePage> {
    const { session, directory } = this.#requireRuntime(serverId);
    return session ? session.timelines.fetchPage(agentId, plan) : directory.fetchTimeline(agentId, plan);
  }

  /** Starts what is new in the list and ends what is no longer in it. Everything else keeps running. */
  protected syncHosts(hosts: readonly HostProfile[], handovers?: ReadonlyMap<string, ConnectionHandover>): void {
    const serverIds = hosts.map(({ serverId }) => serverId);
    this.#replicaCache.setHosts(serverIds);
    projectIconCache.setHosts(serverIds);
    for (const serverId of this.#runtimes.keys()) if (!serverIds.includes(serverId)) this.#removeRuntime(serverId);
    for (const host of hosts) {
      const handover = handovers?.get(host.serverId);
      const controller = this.#runtimes.get(host.serverId)?.controller;
      if (!controller) {
        this.#addRuntime(host, handover);
        continue;
      }
      void controller.updateHost(host);
      if (handover) void controller.activateConnection(handover);
    }
  }

  /** A host that was saved under a placeholder has told its own id. False when there is one with that id already. */
  protected reconcileServerId(placeholderId: string, serverId: string): boolean {
    const runtime = this.#runtimes.get(placeholderId);
    if (!runtime || this.#runtimes.has(serverId)) return false;
    this.#runtimes.delete(placeholderId);
    this.#runtimes.set(serverId, runtime);
    this.#replicaCache.reconcileServerId(placeholderId, serverId);
    projectIconCache.reconcileServerId(placeholderId, serverId);
    const listeners = this.#hostListeners.get(placeholderId);
    if (listeners) this.subscribe(serverId, () => listeners.call());
    runtime.changeServerId(serverId);
    this.#forgetSession(placeholderId);
    return true;
  }

  /** Something about the host's connection is new. */
  protected connectionChanged(_serverId: string): void {}

  #addRuntime(host: HostProfile, initialConnection: ConnectionHandover | undefined): void {
    const controller = new HostRuntimeController(host, this.deps, (placeholderId, serverId) =>
      this.reconcileServerId(placeholderId, serverId),
    );
    const eventsOf = (serverId: string) => this.#directoryEventsOf(serverId);
    const runtime = new HostRuntime({
      controller,
      replicaCache: this.#replicaCache,
      ports: this.#callbacks.hostPorts ?? hostPorts,
      drainQueuedAgentMessage: (serverId, agentId) => this.drainQueuedAgentMessage(serverId, agentId),
      eventsOf,
    });
    this.#runtimes.set(host.serverId, runtime);
    controller.subscribe(() => {
      const { serverId } = controller.getSnapshot();
      if (this.#runtimes.get(serverId) !== runtime) return; // It is being stopped.
      runtime.connectionChanged();
      this.connectionChanged(serverId);
      this.#emit(serverId);
    });
    controller
      .start(initialConnection && { initialConnection })
      .catch((error: unknown) => controller.markStartupError(toErrorMessage(error)));
    runtime.directory.restoreCachedDirectory().catch(() => {}); // The host tells the same once it is connected.
    this.#emit(host.serverId);
  }

  #removeRuntime(serverId: string): void {
    const runtime = this.#runtimes.get(serverId)!;
    this.#runtimes.delete(serverId);
    runtime.end();
    this.#forgetSession(serverId);
    void runtime.controller.stop();
    this.#emit(serverId);
  }

  #forgetSession(serverId: string): void {
    sessionStore.getState().clearSession(serverId);
    workspaceSetupStore.getState().clearServer(serverId);
  }

  #directoryEventsOf(serverId: string): DirectoryEvents {
    return {
      onAgentStoppedRunning: (agentId) => this.drainQueuedAgentMessage(serverId, agentId),
      onAgentRemoved: (agentId, isOpen) => {
        rejectInitDeferred(getInitKey(serverId, agentId), new Error("Agent was removed during initialization"));
        if (!isOpen) forgetUnsent(this.getClient(serverId), serverId, agentId).catch(() => {}); // It stays.
      },
      onWorkspaceRemoved: (workspaceId) => workspaceSetupStore.getState().removeWorkspace({ serverId, workspaceId }),
    };
  }

  #emit(serverId: string): void {
    this.#hostListeners.get(serverId)?.call();
    this.#listeners.call();
  }

  #requireRuntime(serverId: string): HostRuntime {
    const runtime = this.#runtimes.get(serverId);
    if (!runtime) throw new Error(`Unknown host runtime for serverId ${serverId}`);
    return runtime;
  }

  #requireDirectory(serverId: string): DirectorySync {
    return this.#requireRuntime(serverId).directory;
  }
}
