import { dequal } from "dequal";
import { queryClient } from "@/base/query-client";
import { hostSupportsFeature } from "@/protocol/server-info";
import { derivePendingPermissionKey, normalizeAgentSnapshot, type AgentSnapshot } from "@/session/agent-snapshot";
import { parseTime } from "@/session/parse-time";
import { withEntry, withoutKeys } from "@/session/preserve-identity";
import type { PendingPermissionEntry } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";
import { reduceTurnLiveness, TURN_LIVENESS_IDLE, type TurnLivenessEvent } from "@/session/timeline/turn-liveness";
import {
  acceptAgentDirectoryUpdate,
  buildAgentDirectoryState,
  resolveProjectPlacement,
  type AgentDirectoryDelta,
  type AgentDirectoryRecord,
} from "./agent-directory-state";
import { clearArchiveAgentPending } from "./archive-pending";

export type AgentMap = ReadonlyMap<string, AgentSnapshot>;

export interface AgentDepartures {
  /** Whether someone has the agent on screen or in a tab. */
  isOpen(agentId: string): boolean;
  /**
   * The host no longer lists the agent, since it is gone or archived. Tell whoever waits for the agent. If it is open,
   * keep what the person has written to it and not sent yet.
   */
  onAgentRemoved(agentId: string, isOpen: boolean): void;
}

const noAgents: AgentMap = new Map();

/** A turn that the app knows more of than the host has said, such as that it is being stopped, goes on. */
function mergeSnapshotTurn(current: AgentSnapshot | undefined, incoming: AgentSnapshot): AgentSnapshot {
  if (!current) return incoming;
  const activeTurn = incoming.turn.phase === "open" ? incoming.turn : null;
  return { ...incoming, turn: reduceTurnLiveness(current.turn, { type: "snapshot", activeTurn }) };
}

function withoutRequestsOf(entries: ReadonlyMap<string, PendingPermissionEntry>, agentIds: readonly string[]) {
  const keys = [...entries.values()].filter(({ agentId }) => agentIds.includes(agentId)).map(({ key }) => key);
  return withoutKeys(entries, keys);
}

/** The one writer of a host's agents into the session. Holds nothing itself. */
export class AgentStoreProjection {
  readonly #serverId: string;
  readonly #departures: AgentDepartures;

  constructor(serverId: string, departures: AgentDepartures) {
    this.#serverId = serverId;
    this.#departures = departures;
  }

  get #session() {
    return sessionStore.getState().sessions.get(this.#serverId);
  }

  snapshot(): AgentMap {
    return this.#session?.agents ?? noAgents;
  }

  /** Also finds agents that the directory does not hold. */
  get(agentId: string): AgentSnapshot | undefined {
    return this.#session?.agents.get(agentId) ?? this.#session?.agentDetails.get(agentId);
  }

  /** What is held already is newer than the device's copy. */
  commitCached(cached: AgentMap): void {
    const agents = new Map([...cached, ...this.snapshot()]);
    for (const agent of agents.values()) this.publishActivity(agent);
    sessionStore.getState().setAgents(this.#serverId, agents);
  }

  publishActivity({ id, lastActivityAt }: AgentSnapshot): void {
    sessionStore.getState().setAgentLastActivity(id, lastActivityAt);
  }

  /** Gives the record that is held then: it may be the one from before. */
  accept(incoming: AgentSnapshot): AgentSnapshot {
    let stored = incoming;
    sessionStore.getState().setAgents(this.#serverId, (agents) => {
      const current = agents.get(incoming.id);
      const accepted = acceptAgentDirectoryUpdate(current, mergeSnapshotTurn(current, incoming));
      stored = current && dequal(current, accepted) ? current : accepted;
      return withEntry(agents, incoming.id, stored);
    });
    return stored;
  }

  /** Gives the agent as it is held then, if it still is, and whether its turn has just ended. */
  applyDelta(delta: AgentDirectoryDelta): { agent?: AgentSnapshot; stoppedRunning: boolean } {
    if (delta.kind === "remove") {
      this.removeFromDirectory([delta.agentId]);
      return { stoppedRunning: false };
    }
    const incoming = normalizeAgentSnapshot(delta.agent, this.#serverId);
    const current = this.get(incoming.id);
    const workspaceId = incoming.workspaceId ?? current?.workspaceId ?? this.#findLegacyWorkspace(incoming.cwd);
    const projectPlacement = resolveProjectPlacement({
      projectPlacement: delta.project ?? current?.projectPlacement,
      cwd: incoming.cwd,
    });
    const agent = this.accept({ ...incoming, ...(workspaceId && { workspaceId }), projectPlacement });
    this.publish(agent);
    return { agent, stoppedRunning: current?.turn.phase === "open" && agent.turn.phase === "idle" };
  }

  /** Tells the rest of the session what a host's own word about an agent means for it. */
  publish(agent: AgentSnapshot): void {
    if (agent.archivedAt) clearArchiveAgentPending({ queryClient, serverId: this.#serverId, agentId: agent.id });
    this.#replacePendingPermissions(agent);
    this.publishActivity(agent);
  }

  /** Takes a fetched list. Of the agents held before only the `kept` ones stay besides. */
  replaceFetched(entries: AgentDirectoryRecord[], kept: AgentMap = noAgents): AgentMap {
    const serverId = this.#serverId;
    const fetched = buildAgentDirectoryState({ serverId, entries });
    const before = this.snapshot();
    const agents = new Map(kept);
    for (const [agentId, incoming] of fetched.agents) {
      const current = before.get(agentId);
      const merged = mergeSnapshotTurn(current, incoming);
      agents.set(agentId, current && dequal(current, merged) ? current : merged);
      if (incoming.archivedAt) clearArchiveAgentPending({ queryClient, serverId, agentId });
    }

    const actions = sessionStore.getState();
    const fetchedIds = [...fetched.agents.keys()];
    actions.setAgents(serverId, agents);
    actions.setAgentDetails(serverId, (details) => withoutKeys(details, fetchedIds));
    // The agents of other hosts keep their times, or their lists would jump.
    const times = Array.from(fetched.agents.values(), ({ id, lastActivityAt }) => [id, lastActivityAt] as const);
    actions.setAgentLastActivityBatch((known) => new Map([...known, ...times]));
    actions.setPendingPermissions(serverId, (held) => {
      const others = [...held].filter(([, { agentId }]) => kept.has(agentId) && !fetched.agents.has(agentId));
      const next = new Map([...others, ...fetched.pendingPermissions]);
      return dequal(held, next) ? held : next;
    });
    actions.setHasHydratedAgents(serverId, true);
    return agents;
  }

  /** The host no longer lists them. Their conversations stay. */
  removeFromDirectory(agentIds: readonly string[]): void {
    const serverId = this.#serverId;
    const actions = sessionStore.getState();
    const drop = <Value>(map: ReadonlyMap<string, Value>) => withoutKeys(map, agentIds);
    const open = agentIds.filter((agentId) => this.#departures.isOpen(agentId));
    actions.setAgents(serverId, drop);
    actions.setAgentDetails(serverId, drop);
    actions.setInitializingAgents(serverId, drop);
    actions.setPendingPermissions(serverId, (entries) => withoutRequestsOf(entries, agentIds));
    actions.setAgentLastActivityBatch(drop);
    for (const agentId of agentIds) {
      clearArchiveAgentPending({ queryClient, serverId, agentId });
      this.#departures.onAgentRemoved(agentId, open.includes(agentId));
    }
  }

  /** Removes its conversation too. */
  remove(agentId: string): void {
    const serverId = this.#serverId;
    this.removeFromDirectory([agentId]);
    sessionStore.getState().removeAgentTimeline(serverId, agentId);
  }

  /** Null when the directory does not hold the agent. */
  archive(agentId: string, archivedAt: string): AgentSnapshot | null {
    return this.#change(agentId, (agent) => ({
      ...agent,
      turn: TURN_LIVENESS_IDLE,
      archivedAt: parseTime(archivedAt),
    }));
  }

  /** Null when nothing changes. */
  applyTurn(agentId: string, events: readonly TurnLivenessEvent[]): AgentSnapshot | null {
    return this.#change(agentId, (agent) => {
      const turn = events.reduce(reduceTurnLiveness, agent.turn);
      return turn === agent.turn ? agent : { ...agent, turn };
    });
  }

  #change(agentId: string, change: (agent: AgentSnapshot) => AgentSnapshot): AgentSnapshot | null {
    const agent = this.snapshot().get(agentId);
    const changed = agent && change(agent);
    if (!changed || changed === agent) return null;
    sessionStore.getState().setAgents(this.#serverId, (agents) => withEntry(agents, agentId, changed));
    return changed;
  }

  #replacePendingPermissions({ id: agentId, pendingPermissions }: AgentSnapshot): void {
    sessionStore.getState().setPendingPermissions(this.#serverId, (held) => {
      const next = new Map(withoutRequestsOf(held, [agentId]));
      for (const request of pendingPermissions) {
        const key = derivePendingPermissionKey(agentId, request);
        next.set(key, { key, agentId, request });
      }
      return dequal(held, next) ? held : next;
    });
  }

  #findLegacyWorkspace(cwd: string): string | undefined {
    const session = this.#session;
    if (!session || hostSupportsFeature(session.serverInfo, "workspaceMultiplicity")) return undefined;
    return [...session.workspaces.values()].find(({ workspaceDirectory }) => workspaceDirectory === cwd)?.id;
  }
}
