import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { normalizeAgentSnapshot, projectAgentSnapshot, type AgentSnapshot } from "@/session/agent-snapshot";
import type { TurnLivenessEvent } from "@/session/timeline/turn-liveness";
import { queryClient } from "@/base/query-client";
import type { DirectoryMutation } from "../cache/replica-cache";
import {
  agentIdOf,
  reconcileAgentDirectory,
  type AgentDirectoryDelta,
  type AgentDirectoryRecord,
} from "./agent-directory-state";
import { AgentStoreProjection, type AgentDepartures, type AgentMap } from "./agent-store-projection";
import { clearArchiveAgentPending } from "./archive-pending";
import { applyLegacyDaemonWorkspaceOwnership } from "./legacy-workspace-ownership";
import { findRecordChanges } from "./record-changes";

export interface AgentDirectoryCallbacks extends AgentDepartures {
  /** The agent's turn has just ended, so that it can take the next message. */
  onAgentStoppedRunning(agentId: string): void;
}

/** How things stood with an agent when a read began. */
export interface AgentLifecycleCapture {
  agentId: string;
  version: number;
  refreshes: number;
}

/**
 * One host's agents. Decides what each change means for the session and for the device's copy, and which late answers
 * still count: one that was asked for before its agent came, went or was archived would undo that.
 */
export class AgentDirectoryReplica {
  readonly #serverId: string;
  readonly #callbacks: AgentDirectoryCallbacks;
  readonly #persist: (changes: DirectoryMutation[]) => void;
  readonly #store: AgentStoreProjection;
  readonly #lifecycleVersions = new Map<string, number>();
  /** How often the whole directory has been told. */
  #refreshes = 0;

  constructor(serverId: string, callbacks: AgentDirectoryCallbacks, persist: (changes: DirectoryMutation[]) => void) {
    this.#serverId = serverId;
    this.#callbacks = callbacks;
    this.#persist = persist;
    this.#store = new AgentStoreProjection(serverId, callbacks);
  }

  snapshot(): AgentMap {
    return this.#store.snapshot();
  }

  /** To be taken before an agent is read, and handed in with what was read. */
  capture(agentId: string): AgentLifecycleCapture {
    return { agentId, version: this.#versionOf(agentId), refreshes: this.#refreshes };
  }

  commitCached(agents: AgentMap): void {
    this.#store.commitCached(agents);
  }

  /** Only for an agent that is not in the directory yet: what is known of all others is newer. */
  commitCachedAgent(capture: AgentLifecycleCapture, agent: AgentSnapshot): void {
    const isLate = !this.#isCurrent(capture) || capture.refreshes !== this.#refreshes;
    if (isLate || this.snapshot().has(agent.id)) return;
    this.#store.publishActivity(this.#store.accept(agent));
  }

  /** Takes the record that came with a part of the agent's timeline. */
  submitTimelineAgent(capture: AgentLifecycleCapture, payload: AgentSnapshotPayload): void {
    if (!this.#isCurrent(capture)) return;
    const incoming = applyLegacyDaemonWorkspaceOwnership({
      serverId: this.#serverId,
      agent: normalizeAgentSnapshot(payload, this.#serverId),
    });
    const projectPlacement = incoming.projectPlacement ?? this.#store.get(payload.id)?.projectPlacement;
    const agent = this.accept({ ...incoming, ...(projectPlacement && { projectPlacement }) });
    this.#store.publish(agent);
  }

  applyDelta(delta: AgentDirectoryDelta): void {
    const agentId = agentIdOf(delta);
    const isKnown = this.snapshot().has(agentId);
    const { agent, stoppedRunning } = this.#store.applyDelta(delta);
    if (!agent || !isKnown) this.#advance(agentId);
    if (stoppedRunning) this.#callbacks.onAgentStoppedRunning(agentId);
    if (agent) this.#save(agent);
    else this.#forget(agentId);
  }

  /** Gives the record that is held then. */
  accept(incoming: AgentSnapshot): AgentSnapshot {
    const agent = this.#store.accept(incoming);
    this.#save(agent);
    return agent;
  }

  /** Takes the whole directory, and what was pushed while it was fetched. */
  commitSnapshot(entries: AgentDirectoryRecord[], deltas: readonly AgentDirectoryDelta[]): void {
    this.#replace(reconcileAgentDirectory({ snapshot: entries, deltas }));
  }

  /** The same for a host that only told what is new. */
  commitChanges(entries: AgentDirectoryRecord[], removedIds: string[], deltas: readonly AgentDirectoryDelta[]): void {
    const touched = new Set([...removedIds, ...entries.map(({ agent }) => agent.id), ...deltas.map(agentIdOf)]);
    const held = [...this.snapshot()];
    const known = held
      .filter(([agentId]) => touched.has(agentId))
      .map(([, agent]) => ({ agent: projectAgentSnapshot(agent), project: agent.projectPlacement }));
    const removals = removedIds.map((agentId) => ({ kind: "remove" as const, agentId }));
    const changed = reconcileAgentDirectory({ snapshot: [...known, ...entries], deltas: [...removals, ...deltas] });
    this.#replace(changed, new Map(held.filter(([agentId]) => !touched.has(agentId))));
  }

  /** Only shows it so: the host may never hear of it, and its own word is what the device keeps. */
  archive(agentId: string, archivedAt: string): void {
    this.#advance(agentId);
    this.#store.archive(agentId, archivedAt);
    clearArchiveAgentPending({ queryClient, serverId: this.#serverId, agentId });
  }

  /** Removes its conversation too. */
  remove(agentId: string): void {
    this.#advance(agentId);
    this.#store.remove(agentId);
    this.#forget(agentId);
  }

  applyTurnLiveness(agentId: string, events: TurnLivenessEvent | readonly TurnLivenessEvent[]): void {
    const before = this.snapshot().get(agentId);
    const agent = this.#store.applyTurn(agentId, [events].flat());
    if (!agent) return;
    this.#save(agent);
    if (before?.turn.phase === "open" && agent.turn.phase === "idle") this.#callbacks.onAgentStoppedRunning(agentId);
  }

  #replace(entries: AgentDirectoryRecord[], kept?: AgentMap): void {
    const before = this.snapshot();
    const nextIds = new Set([...(kept?.keys() ?? []), ...entries.map(({ agent }) => agent.id)]);
    const gone = [...before.keys()].filter((agentId) => !nextIds.has(agentId));
    const come = [...nextIds].filter((agentId) => !before.has(agentId));
    for (const agentId of [...gone, ...come]) this.#advance(agentId);
    this.#refreshes += 1;

    if (gone.length > 0) this.#store.removeFromDirectory(gone);
    const agents = this.#store.replaceFetched(entries, kept);
    this.#persist(findRecordChanges(before, agents, (value) => ({ kind: "agent", value })));
    for (const [agentId, { turn }] of before) {
      const hasStopped = turn.phase === "open" && agents.get(agentId)?.turn.phase === "idle";
      if (hasStopped) this.#callbacks.onAgentStoppedRunning(agentId);
    }
  }

  #save(agent: AgentSnapshot): void {
    this.#persist([{ type: "upsert", kind: "agent", id: agent.id, value: agent }]);
  }

  #forget(agentId: string): void {
    this.#persist([{ type: "delete", kind: "agent", id: agentId }]);
  }

  #versionOf(agentId: string): number {
    return this.#lifecycleVersions.get(agentId) ?? 0;
  }

  #advance(agentId: string): void {
    this.#lifecycleVersions.set(agentId, this.#versionOf(agentId) + 1);
  }

  #isCurrent({ agentId, version }: AgentLifecycleCapture): boolean {
    return version === this.#versionOf(agentId);
  }
}
