import type { DaemonClient } from "@/client/daemon-client";
import type { TimelinePageOptions } from "@/client/operations/timelines";
import { hostSupportsFeature } from "@/protocol/server-info";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { getNextRetryDelayMs } from "@/session/timeline/catch-up-decision";
import type { TimelinePage } from "@/session/timeline/timeline-page";
import type { TurnLivenessEvent } from "@/session/timeline/turn-liveness";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import type { DirectoryMutation, ReplicaCache } from "../cache/replica-cache";
import { AgentDirectoryReplica, type AgentDirectoryCallbacks } from "./agent-directory-replica";
import { AgentList, type AgentListStatus } from "./agent-list";
import { DirectoryCursors } from "./directory-cursors";
import { DirectoryLink, type ConnectionSource } from "./directory-link";
import { WorkspaceDirectoryReplica, type WorkspaceDepartures } from "./workspace-directory-replica";
import { WorkspaceList, type WorkspaceListStatus } from "./workspace-list";
import { workspaceLabels } from "./workspace-labels/workspace-labels-controller";

export interface DirectoryConnection {
  client: DaemonClient | null;
  /** Everything that is not quite online counts as offline. */
  status: "online" | "offline";
  source: ConnectionSource;
}

/** What a host's directory tells the stores that it does not know. */
export type DirectorySyncCallbacks = AgentListStatus &
  WorkspaceListStatus &
  Omit<AgentDirectoryCallbacks, "isOpen"> &
  WorkspaceDepartures;

type DirectoryCache = Pick<
  ReplicaCache,
  | "readAgent"
  | "readDirectory"
  | "readWorkspace"
  | "commitDirectoryMutations"
  | "needsDirectoryBaseline"
  | "replaceDirectoryBaseline"
>;

/** For work that is not awaited: what went wrong with it shows in the status of the list or the host. */
const ignore = () => {};

/**
 * Keeps one host's agents, workspaces and projects in the session in step with the host, while someone wants them. They
 * are there from the device's copy first. Each connection fetches them once, as far as possible only what is new, and
 * from then on the host pushes what changes.
 */
export class DirectorySync {
  readonly #serverId: string;
  readonly #cache: DirectoryCache | undefined;
  readonly #cursors: DirectoryCursors;
  readonly #agents: AgentDirectoryReplica;
  readonly #workspaces: WorkspaceDirectoryReplica;
  readonly #agentList: AgentList;
  readonly #workspaceList: WorkspaceList;

  #connection: DirectoryConnection = {
    client: null,
    status: "offline",
    source: { clientGeneration: 0, connectionEpoch: 0 },
  };
  /** There while the host is online. */
  #link: DirectoryLink | undefined;
  readonly #demandTokens = new Set<object>();
  #openAgentIds: ReadonlySet<string> = new Set();
  #refresh: Promise<void> | undefined;
  /** How long it waits to ask again, and longer each time. */
  #retryDelayMs: number | undefined;
  #retry: ReturnType<typeof setTimeout> | undefined;
  /** Stands for the time in which the host is followed without a break. */
  #following: { isComplete: boolean } = { isComplete: false };
  #cachedDirectory: Promise<void> | undefined;

  /** Without a cache nothing is kept on the device. */
  constructor(serverId: string, callbacks: DirectorySyncCallbacks, cache?: DirectoryCache) {
    const persist = (changes: DirectoryMutation[]) => {
      if (changes.length > 0) cache?.commitDirectoryMutations(serverId, changes);
    };
    const isOpen = (agentId: string) => this.#openAgentIds.has(agentId);
    const cursors = new DirectoryCursors((checkpoint) => cache?.commitDirectoryMutations(serverId, [], checkpoint));
    const restoreCached = () => this.restoreCachedDirectory();
    this.#serverId = serverId;
    this.#cache = cache;
    this.#cursors = cursors;
    this.#agents = new AgentDirectoryReplica(serverId, { ...callbacks, isOpen }, persist);
    this.#workspaces = new WorkspaceDirectoryReplica(serverId, callbacks, persist);
    this.#agentList = new AgentList({ replica: this.#agents, cursors, status: callbacks, restoreCached });
    this.#workspaceList = new WorkspaceList({ replica: this.#workspaces, cursors, status: callbacks, restoreCached });
  }

  /** To be told of every change of the host's connection. Says whether it is another one, or gone. */
  connectionChanged(connection: DirectoryConnection): boolean {
    const { client, status, source } = this.#connection;
    const isSame =
      connection.client === client &&
      connection.status === status &&
      connection.source.clientGeneration === source.clientGeneration &&
      connection.source.connectionEpoch === source.connectionEpoch;
    if (isSame) return false;

    this.#disconnect();
    this.#connection = connection;
    if (!connection.client || connection.status === "offline") return true;
    this.#link = new DirectoryLink(this.#serverId, connection.client, connection.source);
    this.#connectLabels(this.#link).catch(ignore);
    this.#refreshDemand().catch(ignore);
    return true;
  }

  /** Each part of the app that shows the whole directory passes its own token while it does. */
  setDemand(token: object, isWanted: boolean): void {
    const wasWanted = this.#demandTokens.size > 0;
    if (isWanted) this.#demandTokens.add(token);
    else this.#demandTokens.delete(token);
    this.#releaseUnlessWanted();
    if (wasWanted || !isWanted) return;
    this.restoreCachedDirectory().catch(ignore);
    this.#refreshDemand().catch(ignore);
  }

  /** The agents that someone has on screen or in a tab. Any of them keeps the whole directory fresh. */
  setAgentRouteDemand(agentIds: readonly string[]): void {
    const next = new Set(agentIds);
    const isSame =
      next.size === this.#openAgentIds.size && agentIds.every((agentId) => this.#openAgentIds.has(agentId));
    if (isSame) return;
    this.#openAgentIds = next;
    this.#releaseUnlessWanted();
    this.#refreshDemand().catch(ignore);
  }

  /** Fetches what is wanted, even if that has been done on this connection. */
  refreshDemand(): Promise<void> {
    return this.#refreshDemand({ force: true });
  }

  /** Paints the device's copy, once. */
  restoreCachedDirectory(): Promise<void> {
    this.#cachedDirectory ??= this.#restoreCachedDirectory();
    return this.#cachedDirectory;
  }

  /** Paints the agent, and then its workspace, from the device's copy if need be. */
  async prepareAgentRoute(agentId: string): Promise<void> {
    if (this.#session && !this.#session.agents.has(agentId)) {
      const capture = this.#agents.capture(agentId);
      const agent = await this.#cache?.readAgent(this.#serverId, agentId);
      if (agent) this.#agents.commitCachedAgent(capture, agent);
    }
    const workspaceId = this.#session?.agents.get(agentId)?.workspaceId;
    if (workspaceId) await this.prepareWorkspaceRoute(workspaceId);
  }

  async prepareWorkspaceRoute(workspaceId: string): Promise<void> {
    if (this.#session?.workspaces.has(workspaceId)) return;
    const { revision } = this.#workspaces;
    const cached = await this.#cache?.readWorkspace(this.#serverId, workspaceId);
    // After a word of the host, a workspace that is not there may be gone.
    const isWanted = this.#workspaces.revision === revision && this.#session?.workspaces.has(workspaceId) === false;
    if (cached && isWanted) this.#workspaces.commitCachedWorkspace(cached.workspace, cached.project);
  }

  /** The answer also says how the agent is, which the directory takes over. */
  async fetchTimeline(agentId: string, request: TimelinePageOptions): Promise<TimelinePage> {
    if (!this.#link) throw new Error(`Host ${this.#serverId} is not connected`);
    const capture = this.#agents.capture(agentId);
    const page = await this.#link.client.fetchAgentTimeline(agentId, request);
    if (page.agent) this.#agents.submitTimelineAgent(capture, page.agent);
    return page;
  }

  applyAgentTurnLiveness(agentId: string, events: TurnLivenessEvent | readonly TurnLivenessEvent[]): void {
    this.#agents.applyTurnLiveness(agentId, events);
  }

  /** Gives the record that is held then: it may be a newer one. */
  acceptAgent(agent: AgentSnapshot): AgentSnapshot {
    return this.#agents.accept(agent);
  }

  archiveAgent(agentId: string, archivedAt: string): void {
    this.#agents.archive(agentId, archivedAt);
  }

  /** Removes its conversation too. */
  removeAgent(agentId: string): void {
    this.#agents.remove(agentId);
  }

  acceptWorkspaces(workspaces: readonly WorkspaceDescriptor[]): void {
    this.#workspaces.acceptWorkspaces(workspaces);
  }

  acceptProject(project: ProjectDescriptor): void {
    this.#workspaces.acceptProject(project);
  }

  removeWorkspace(workspaceId: string): void {
    this.#workspaces.removeWorkspace(workspaceId);
  }

  /** Ends everything that is under way. */
  dispose(): void {
    this.#demandTokens.clear();
    this.#openAgentIds = new Set();
    this.#disconnect();
  }

  get #session() {
    return sessionStore.getState().sessions.get(this.#serverId);
  }

  get #hasDemand(): boolean {
    return this.#demandTokens.size > 0 || this.#openAgentIds.size > 0;
  }

  #disconnect(): void {
    clearTimeout(this.#retry);
    this.#retryDelayMs = undefined;
    this.#link?.end();
    this.#link = undefined;
    this.#agentList.abort();
    this.#workspaceList.abort();
    this.#release();
    workspaceLabels.disconnect(this.#serverId);
  }

  /** A refresh under way may as well end: someone else may want it by then. */
  #releaseUnlessWanted(): void {
    if (!this.#hasDemand && !this.#refresh) this.#release();
  }

  #release(): void {
    this.#agentList.release();
    this.#workspaceList.release();
    this.#following = { isComplete: false };
  }

  #refreshDemand({ force = false } = {}): Promise<void> {
    if (this.#refresh) return this.#refresh;
    const link = this.#link;
    const following = this.#following;
    if (!this.#hasDemand || !link || (following.isComplete && !force)) return Promise.resolve();
    this.#refresh = this.#refreshAll(link)
      .then(() => {
        following.isComplete = true;
      })
      .finally(() => {
        this.#refresh = undefined;
        this.#releaseUnlessWanted();
        if (following !== this.#following) this.#refreshDemand().catch(ignore);
      });
    return this.#refresh;
  }

  async #refreshAll(link: DirectoryLink): Promise<void> {
    const refreshes = [this.#agentList.refresh(link), this.#workspaceList.refresh(link)];
    await link.whileOpen(Promise.allSettled(refreshes)); // Where one fails, the other still is to end.
    const areWhole = await Promise.all(refreshes).catch((error: unknown) => {
      this.#retryLater(link);
      throw error;
    });
    this.#retryDelayMs = undefined;
    const cache = this.#cache;
    if (cache && (areWhole.includes(true) || cache.needsDirectoryBaseline(this.#serverId))) {
      const { workspaces, projects } = this.#workspaces.snapshot();
      cache.replaceDirectoryBaseline(this.#serverId, {
        agents: new Map(this.#agents.snapshot()),
        workspaces: new Map(workspaces),
        projects: new Map(projects),
        checkpoint: this.#cursors.checkpoint,
      });
    }
    if (this.#demandTokens.size > 0) await this.#connectLabels(link);
  }

  /** The line holds, so nothing else would make up for a list that the host could not tell. */
  #retryLater(link: DirectoryLink): void {
    if (this.#link !== link) return;
    clearTimeout(this.#retry);
    this.#retryDelayMs = getNextRetryDelayMs(this.#retryDelayMs);
    this.#retry = setTimeout(() => void this.#refreshDemand().catch(ignore), this.#retryDelayMs);
  }

  #connectLabels({ client }: DirectoryLink): Promise<void> {
    const supportsWorkspaceLabels = hostSupportsFeature(client.getLastServerInfoMessage(), "workspaceLabels");
    return workspaceLabels.connect({ serverId: this.#serverId, client, supportsWorkspaceLabels });
  }

  async #restoreCachedDirectory(): Promise<void> {
    const directory = await this.#cache?.readDirectory(this.#serverId);
    if (!directory) return;
    if (!this.#session) {
      this.#cachedDirectory = undefined; // No session can take it yet: the next call reads it again.
      return;
    }
    this.#agents.commitCached(directory.agents);
    this.#workspaces.commitCached(directory);
    this.#cursors.adopt(directory.checkpoint);
  }
}
