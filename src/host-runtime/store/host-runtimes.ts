import { Listeners } from "@/base/listeners";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { ReplicaCache } from "@/replica/cache/replica-cache";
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
import { HostRuntime, type DirectoryEvents } from "./host-runtime";
import type { NewConnection, SavedHosts } from "./saved-hosts";

function forgetSession(serverId: string): void {
  sessionStore.getState().clearSession(serverId);
  workspaceSetupStore.getState().clearServer(serverId);
}

export type HostRuntimes = ReturnType<typeof createHostRuntimes>;

/**
 * Everything that runs for the saved hosts, one `HostRuntime` each, and what screens do with their agents. It follows the
 * list: a host is connected for as long as it is in there.
 */
export function createHostRuntimes(
  hosts: SavedHosts,
  { deps, replicaCache }: { deps: HostRuntimeDeps; replicaCache: ReplicaCache },
) {
  const runtimes = new Map<string, HostRuntime>();
  /** Also of hosts that are not there yet. */
  const hostListeners = new Map<string, Listeners>();
  const listeners = new Listeners();
  let followed: readonly HostProfile[] = [];
  let lastCancellationId = 0;
  let isAppVisible = true;

  /** Null for a host that is not saved. */
  const getSnapshot = (serverId: string): HostRuntimeSnapshot | null =>
    runtimes.get(serverId)?.controller.getSnapshot() ?? null;
  const getClient = (serverId: string): DaemonClient | null => getSnapshot(serverId)?.client ?? null;

  function requireRuntime(serverId: string): HostRuntime {
    const runtime = runtimes.get(serverId);
    if (!runtime) throw new Error(`Unknown host runtime for serverId ${serverId}`);
    return runtime;
  }
  const requireDirectory = (serverId: string) => requireRuntime(serverId).directory;

  function emit(serverId: string): void {
    hostListeners.get(serverId)?.call();
    listeners.call();
  }

  /** The host need not be there yet. */
  function subscribe(serverId: string, listener: () => void): () => void {
    const others = hostListeners.get(serverId) ?? new Listeners();
    hostListeners.set(serverId, others);
    return others.add(listener);
  }

  const eventsOf = (serverId: string): DirectoryEvents => ({
    onAgentStoppedRunning: (agentId) => runtimes.get(serverId)?.session?.drainQueue(agentId),
    onAgentRemoved: (agentId, isOpen) => {
      rejectInitDeferred(getInitKey(serverId, agentId), new Error("Agent was removed during initialization"));
      if (!isOpen) runtimes.get(serverId)?.session?.forgetUnsent(agentId);
    },
    onWorkspaceRemoved: (workspaceId) => workspaceSetupStore.getState().removeWorkspace({ serverId, workspaceId }),
  });

  /** Starts what is new in the list and ends what is no longer in it. Everything else keeps running. */
  function syncHosts(added?: NewConnection): void {
    const profiles = hosts.getHosts();
    if (profiles === followed && !added) return;
    followed = profiles;
    const serverIds = profiles.map(({ serverId }) => serverId);
    replicaCache.setHosts(serverIds);
    projectIconCache.setHosts(serverIds);
    for (const serverId of runtimes.keys()) if (!serverIds.includes(serverId)) removeRuntime(serverId);
    for (const host of profiles) {
      const existingClient = added?.serverId === host.serverId ? added.existingClient : undefined;
      const handover = added && existingClient && { connectionId: added.connection.id, existingClient };
      const controller = runtimes.get(host.serverId)?.controller;
      if (!controller) {
        addRuntime(host, handover);
        continue;
      }
      void controller.updateHost(host);
      if (handover) void controller.activateConnection(handover);
    }
  }
  hosts.subscribeHostList(syncHosts);

  /** A host that was saved under a placeholder has told its own id. It goes on, unless there is one with that id. */
  function reconcileServerId(placeholderId: string, serverId: string): void {
    const runtime = runtimes.get(placeholderId);
    if (!runtime || runtimes.has(serverId)) return;
    runtimes.delete(placeholderId);
    runtimes.set(serverId, runtime);
    replicaCache.reconcileServerId(placeholderId, serverId);
    projectIconCache.reconcileServerId(placeholderId, serverId);
    const waiting = hostListeners.get(placeholderId);
    if (waiting) subscribe(serverId, () => waiting.call());
    runtime.changeServerId(serverId);
    forgetSession(placeholderId);
    hosts.changeServerId(placeholderId, serverId);
  }

  function addRuntime(host: HostProfile, initialConnection: ConnectionHandover | undefined): void {
    const controller = new HostRuntimeController(host, deps, reconcileServerId);
    const runtime = new HostRuntime({ controller, replicaCache, eventsOf });
    runtime.setVisible(isAppVisible);
    runtimes.set(host.serverId, runtime);
    controller.subscribe(() => {
      const { serverId, connectionStatus, client } = controller.getSnapshot();
      if (runtimes.get(serverId) !== runtime) return; // This one is being stopped.
      runtime.connectionChanged();
      if (connectionStatus === "online") hosts.adoptHostname(serverId, client?.getLastServerInfoMessage()?.hostname);
      emit(serverId);
    });
    controller
      .start(initialConnection && { initialConnection })
      .catch((error: unknown) => controller.markStartupError(toErrorMessage(error)));
    runtime.directory.restoreCachedDirectory().catch(() => {}); // The host tells the same once it is connected.
    emit(host.serverId);
  }

  function removeRuntime(serverId: string): void {
    const runtime = requireRuntime(serverId);
    runtimes.delete(serverId);
    runtime.end();
    forgetSession(serverId);
    void runtime.controller.stop();
    emit(serverId);
  }

  /** Tries this host, or all, at once, however long they would still wait. Resolves when that has worked or failed. */
  async function runProbeCycleNow(serverId?: string): Promise<void> {
    const tried = [...runtimes].filter(([id]) => serverId === undefined || id === serverId);
    await Promise.all(tried.map(([, { controller }]) => controller.retryNow()));
  }

  function applyAgentTurnLiveness(
    serverId: string,
    agentId: string,
    liveness: TurnLivenessEvent | readonly TurnLivenessEvent[],
  ): void {
    runtimes.get(serverId)?.directory.applyAgentTurnLiveness(agentId, liveness);
  }

  return {
    getSnapshot,
    getClient,
    subscribe,
    subscribeAll: (listener: () => void) => listeners.add(listener),
    runProbeCycleNow,
    applyAgentTurnLiveness,

    /** The host that has been online for the longest time. */
    getEarliestOnlineHostServerId(): string | null {
      const online = hosts.getHosts().flatMap(({ serverId }) => {
        const since = getSnapshot(serverId)?.lastOnlineAt;
        return since ? { serverId, since } : [];
      });
      return online.toSorted((one, other) => one.since.localeCompare(other.since))[0]?.serverId ?? null;
    },

    /** Back on screen, connections prove that they still work; on leaving it, nothing stays unwritten. */
    setAppVisible(visible: boolean): void {
      isAppVisible = visible;
      for (const runtime of runtimes.values()) runtime.setVisible(visible);
      if (visible) void runProbeCycleNow();
      else void replicaCache.flush();
    },

    /** Keeps the host's whole directory fresh until the demand is given back. */
    acquireDirectoryDemand(serverId: string): () => void {
      const runtime = runtimes.get(serverId);
      const token = {};
      runtime?.directory.setDemand(token, true);
      return () => runtime?.directory.setDemand(token, false);
    },
    refreshDirectories: async (serverId: string) => requireDirectory(serverId).refreshDemand(),

    /** Resolves when what the device holds of the agent and its workspace is on screen. */
    prepareAgentRoute: async (serverId: string, agentId: string) =>
      requireDirectory(serverId).prepareAgentRoute(agentId),
    prepareWorkspaceRoute: async (serverId: string, workspaceId: string) =>
      requireDirectory(serverId).prepareWorkspaceRoute(workspaceId),
    prepareAgentTimeline: async (serverId: string, agentId: string) =>
      requireRuntime(serverId).timelineReplica.prepare(agentId),

    // What a host has just answered, so that lists show it before its directory tells the same.

    /** Gives the record as it is held now. */
    acceptAgentSnapshot: (serverId: string, agent: AgentSnapshot): AgentSnapshot =>
      requireDirectory(serverId).acceptAgent(agent),
    archiveAgentSnapshot: (serverId: string, agentId: string, archivedAt: string): void =>
      requireDirectory(serverId).archiveAgent(agentId, archivedAt),
    /** Takes an archiving back that the host refused. */
    restoreAgentSnapshot(serverId: string, agentId: string, agent: AgentSnapshot | null | undefined): void {
      const directory = requireDirectory(serverId);
      if (agent) directory.acceptAgent(agent);
      else directory.removeAgent(agentId);
    },
    acceptWorkspaceSnapshots: (serverId: string, workspaces: readonly WorkspaceDescriptor[]): void =>
      requireDirectory(serverId).acceptWorkspaces(workspaces),
    acceptProjectSnapshot: (serverId: string, project: ProjectDescriptor): void =>
      requireDirectory(serverId).acceptProject(project),
    removeWorkspaceSnapshot: (serverId: string, workspaceId: string): void =>
      requireDirectory(serverId).removeWorkspace(workspaceId),

    /** Shows that the agent is being stopped, until `settleAgentCancellation` is called with the id that this gives. */
    beginAgentCancellation(serverId: string, agentId: string): number {
      const requestId = ++lastCancellationId;
      applyAgentTurnLiveness(serverId, agentId, { type: "cancellation_started", requestId });
      return requestId;
    },
    settleAgentCancellation: (serverId: string, agentId: string, requestId: number): void =>
      applyAgentTurnLiveness(serverId, agentId, { type: "cancellation_settled", requestId }),

    /** Also puts the page into the timeline. */
    async fetchAgentTimeline(serverId: string, agentId: string, plan: TimelineFetchPlan): Promise<TimelinePage> {
      const { session, directory } = requireRuntime(serverId);
      return session ? session.timelines.fetchPage(agentId, plan) : directory.fetchTimeline(agentId, plan);
    },
  };
}
