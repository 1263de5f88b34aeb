import type { DaemonClient } from "@/client/daemon-client";
import { lateCode } from "@/base/late-code";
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
import type { HostSession } from "../session/host-session";

/** The first screens show that a host is there, and nothing that goes on in it. */
const sessions = lateCode(async () => (await import("../session/host-session")).HostSession);

/** What the rest of the app has to do when something happens in a host's directory. */
export type DirectoryEvents = Omit<
  DirectorySyncCallbacks,
  "markAgentLoading" | "markAgentReady" | "markAgentError" | "markWorkspaces"
>;

interface HostRuntimeOptions {
  controller: HostRuntimeController;
  replicaCache: ReplicaCache;
  /** The events of the host with this id. */
  eventsOf: (serverId: string) => DirectoryEvents;
}

/** All that runs for one saved host: its connection, and what follows the host over it. */
export class HostRuntime {
  readonly controller: HostRuntimeController;
  readonly #options: HostRuntimeOptions;
  directory: DirectorySync;
  timelineReplica: TimelineReplica;
  /** Over the client that the host has now. */
  session: HostSession | undefined;
  #wasOnline = false;
  #hasEnded = false;
  #isVisible = true;

  constructor(options: HostRuntimeOptions) {
    this.#options = options;
    this.controller = options.controller;
    const { serverId } = this.controller.getSnapshot();
    this.directory = this.#followDirectory(serverId);
    this.timelineReplica = this.#keepTimelines(serverId);
  }

  /** To be called when the app comes on screen or leaves it. */
  setVisible(isVisible: boolean): void {
    this.#isVisible = isVisible;
    this.session?.update({ isVisible, isConnected: this.#wasOnline });
  }

  /** The host has told its real id: everything begins anew under that, but for the connection. */
  changeServerId(serverId: string): void {
    this.#endSession();
    this.directory.dispose();
    this.directory = this.#followDirectory(serverId);
    this.timelineReplica = this.#keepTimelines(serverId);
    this.controller.adoptReconciledServerId(serverId);
  }

  /** Hands the connection on to all that depends on it. The directory asks the session for the client, so it is second. */
  connectionChanged(): void {
    const snapshot = this.controller.getSnapshot();
    const { serverId, client, clientGeneration, connectionEpoch } = snapshot;
    const isOnline = isHostRuntimeConnected(snapshot);
    const { initializeSession, updateSessionClient, updateSessionServerInfo, bumpHistorySyncGeneration } =
      sessionStore.getState();
    if (client) {
      initializeSession(serverId, client, clientGeneration);
      updateSessionClient(serverId, client, clientGeneration);
      // After each loss of the line the host may be another version, and able to do other things.
      const serverInfo = client.getLastServerInfoMessage();
      if (serverInfo) updateSessionServerInfo(serverId, serverInfo);
    }
    const status = isOnline ? "online" : "offline";
    this.directory.connectionChanged({ client, status, source: { clientGeneration, connectionEpoch } });

    if (client !== this.session?.client) {
      this.#endSession();
      if (client) this.#startSession(serverId, client);
    }
    if (isOnline === this.#wasOnline) {
      this.session?.update({ isVisible: this.#isVisible, isConnected: isOnline });
      return;
    }
    this.#wasOnline = isOnline;
    if (isOnline) bumpHistorySyncGeneration(serverId);
    this.session?.update({ isVisible: this.#isVisible, isConnected: isOnline });
    if (!isOnline) return;
    // Queries show their own failures.
    void invalidateCheckoutGitQueriesForServer(queryClient, serverId);
    void invalidateServerDataQueriesAfterReconnect({ queryClient, serverId });
    void queryClient.invalidateQueries({ queryKey: schedulesQueryBaseKey });
  }

  /** The host is removed. The caller closes its connection. */
  end(): void {
    this.#hasEnded = true;
    this.#endSession();
    this.directory.dispose();
  }

  #startSession(serverId: string, client: DaemonClient): void {
    const Session = sessions.current;
    if (Session) {
      this.session = new Session({ serverId, client, directory: this.directory, replica: this.timelineReplica });
      return;
    }
    sessions.fetch().then(
      () => {
        if (!this.#hasEnded) this.connectionChanged();
      },
      // The next probe of the connection tries again.
      (error: unknown) => console.warn("[HostRuntime] What follows a host has not come yet", error),
    );
  }

  #endSession(): void {
    this.session?.end();
    this.session = undefined;
  }

  #followDirectory(serverId: string): DirectorySync {
    sessionStore.getState().initializeSession(serverId, null); // The device's copy goes in here.
    const { controller } = this;
    const callbacks: DirectorySyncCallbacks = {
      ...this.#options.eventsOf(serverId),
      markAgentLoading: () => controller.markAgentDirectorySyncLoading(),
      markAgentReady: () => {
        controller.markAgentDirectorySyncReady();
        this.session?.drainQueues();
      },
      markAgentError: (message) => controller.markAgentDirectorySyncError(message),
      markWorkspaces: (error) => {
        controller.markWorkspaceDirectory(error);
        if (error !== null) return;
        // The session's code may still be on its way. If it does not come, the next start does this.
        sessions.fetch().then(
          () => this.session?.forgetGoneLayouts(),
          () => {},
        );
      },
    };
    return new DirectorySync(serverId, callbacks, this.#options.replicaCache);
  }

  #keepTimelines(serverId: string): TimelineReplica {
    const prepareAgent = (agentId: string) => this.directory.prepareAgentRoute(agentId);
    return createTimelineReplica({ serverId, storage: this.#options.replicaCache, prepareAgent });
  }
}
