import { queryClient } from "@/base/query-client";
import { schedulesQueryBaseKey } from "@/replica/server-data/query-keys";
import {
  invalidateCheckoutGitQueriesForServer,
  invalidateServerDataQueriesAfterReconnect,
} from "@/replica/server-data/invalidate-after-reconnect";
import { DirectorySync, type DirectorySyncCallbacks } from "@/replica/directory/directory-sync";
import { createTimelineReplica } from "@/replica/timeline/timeline-replica";
import type { ReplicaCache } from "@/replica/cache/replica-cache";
import { sessionStore } from "@/session/session-store";
import type { TimelineReplica } from "@/session/timeline/create-viewed-timeline-owner";
import type { HostRuntimeController } from "../connection/host-runtime-controller";
import { isHostRuntimeConnected } from "../connection/host-runtime-snapshot";

/** What the rest of the app has to do when something happens in a host's directory. */
export type DirectoryEvents = Omit<DirectorySyncCallbacks, "markAgentLoading" | "markAgentReady" | "markAgentError">;

interface HostRuntimeOptions {
  controller: HostRuntimeController;
  replicaCache: ReplicaCache;
  /** Those of the host with this id. */
  eventsOf: (serverId: string) => DirectoryEvents;
}

/** All that runs for one saved host: its connection, and what follows the host over it. */
export class HostRuntime {
  readonly controller: HostRuntimeController;
  readonly #replicaCache: ReplicaCache;
  readonly #eventsOf: HostRuntimeOptions["eventsOf"];
  directory: DirectorySync;
  timelines: TimelineReplica;
  /** Since when the host is online, or since when it is not: in ms since the epoch. */
  connectionStatusSince = Date.now();
  #wasOnline = false;

  constructor({ controller, replicaCache, eventsOf }: HostRuntimeOptions) {
    this.controller = controller;
    this.#replicaCache = replicaCache;
    this.#eventsOf = eventsOf;
    const { serverId } = controller.getSnapshot();
    this.directory = this.#followDirectory(serverId);
    this.timelines = this.#keepTimelines(serverId);
  }

  /** The host has told its real id: everything begins anew under that, but for the connection. */
  changeServerId(serverId: string): void {
    this.directory.dispose();
    this.directory = this.#followDirectory(serverId);
    this.timelines = this.#keepTimelines(serverId);
    this.controller.adoptReconciledServerId(serverId);
  }

  /** Hands the connection on to all that depends on it. The directory asks the session for the client, so it is second. */
  connectionChanged(): void {
    const snapshot = this.controller.getSnapshot();
    const { serverId, client, clientGeneration, connectionEpoch } = snapshot;
    const isOnline = isHostRuntimeConnected(snapshot);
    const { initializeSession, updateSessionClient, bumpHistorySyncGeneration } = sessionStore.getState();
    if (client) {
      initializeSession(serverId, client, clientGeneration);
      updateSessionClient(serverId, client, clientGeneration);
    }
    const status = isOnline ? "online" : "offline";
    this.directory.connectionChanged({ client, status, source: { clientGeneration, connectionEpoch } });

    if (isOnline === this.#wasOnline) return;
    this.#wasOnline = isOnline;
    this.connectionStatusSince = Date.now();
    if (!isOnline) return;
    bumpHistorySyncGeneration(serverId);
    // Queries show their own failures.
    void invalidateCheckoutGitQueriesForServer(queryClient, serverId);
    void invalidateServerDataQueriesAfterReconnect({ queryClient, serverId });
    void queryClient.invalidateQueries({ queryKey: schedulesQueryBaseKey });
  }

  #followDirectory(serverId: string): DirectorySync {
    sessionStore.getState().initializeSession(serverId, null); // There is somewhere to paint the device's copy.
    const { controller } = this;
    const callbacks: DirectorySyncCallbacks = {
      ...this.#eventsOf(serverId),
      markAgentLoading: () => controller.markAgentDirectorySyncLoading(),
      markAgentReady: () => controller.markAgentDirectorySyncReady(),
      markAgentError: (message) => controller.markAgentDirectorySyncError(message),
    };
    return new DirectorySync(serverId, callbacks, this.#replicaCache);
  }

  #keepTimelines(serverId: string): TimelineReplica {
    const prepareAgent = (agentId: string) => this.directory.prepareAgentRoute(agentId);
    return createTimelineReplica({ serverId, storage: this.#replicaCache, prepareAgent });
  }
}
