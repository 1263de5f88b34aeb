/*
 * Flattens the agents of all sessions into one sorted list that stays the same object until
 * something shown in it changes. The selector first compares the sessions' agent collections with
 * those of its last call and stops there if they are the same. Otherwise it copies each agent into
 * a flat record, puts back the earlier record where both are deeply equal, sorts, and compares the
 * outcome with the last list. Its memory lives in the closure, so a selector has to be kept
 * between calls to be of use.
 */
import { dequal } from "dequal";
import { isSameList } from "@/base/is-same-list";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { SessionData } from "@/session/session-access";
import type { HostProfile } from "../hosts/host-profile";

/** An agent in a list of the agents of all hosts. */
export interface AggregatedAgent extends Pick<
  AgentSnapshot,
  | "id"
  | "title"
  | "status"
  | "turn"
  | "lastActivityAt"
  | "cwd"
  | "workspaceId"
  | "provider"
  | "requiresAttention"
  | "attentionReason"
  | "attentionTimestamp"
  | "archivedAt"
  | "createdAt"
  | "labels"
  | "projectPlacement"
> {
  serverId: string;
  serverLabel: string;
  pendingPermissionCount: number;
}

function describeAgent(agent: AgentSnapshot, serverId: string, serverLabel: string): AggregatedAgent {
  return {
    id: agent.id,
    serverId,
    serverLabel,
    title: agent.title,
    status: agent.status,
    turn: agent.turn,
    lastActivityAt: agent.lastActivityAt,
    cwd: agent.cwd,
    workspaceId: agent.workspaceId,
    provider: agent.provider,
    pendingPermissionCount: agent.pendingPermissions.length,
    requiresAttention: agent.requiresAttention,
    attentionReason: agent.attentionReason,
    attentionTimestamp: agent.attentionTimestamp,
    archivedAt: agent.archivedAt,
    createdAt: agent.createdAt,
    labels: agent.labels,
    projectPlacement: agent.projectPlacement,
  };
}

const isAtWork = ({ turn }: AggregatedAgent) => Number(turn.phase === "open");

/** Agents at work come first. The others follow by when something last happened. */
function compareAgents(one: AggregatedAgent, other: AggregatedAgent): number {
  // With `one` idle and `other` at work the first difference is 1 - 0 = 1, which puts `other`
  // first. Only a difference of 0 falls through to the times, where the later one wins.
  return isAtWork(other) - isAtWork(one) || other.lastActivityAt.getTime() - one.lastActivityAt.getTime();
}

/** Gives the same record for an agent of which nothing shown has changed, and the same list when that holds for all. */
export function createAggregatedAgentsSelector(options: {
  hosts: readonly Pick<HostProfile, "serverId" | "label">[];
  includeArchived: boolean;
}): (data: Pick<SessionData, "sessions">) => readonly AggregatedAgent[] {
  const labels = new Map(options.hosts.map(({ serverId, label }) => [serverId, label]));
  let directories: readonly unknown[] = [];
  let records: ReadonlyMap<string, AggregatedAgent> = new Map();
  let agents: readonly AggregatedAgent[] = [];

  return ({ sessions }) => {
    const hosts = [...sessions.values()];
    const current = hosts.map((session) => session.agents);
    // Looks only at the collections, so a changed agent has to arrive in a new collection to be
    // noticed.
    if (isSameList(current, directories)) return agents;
    directories = current;

    const next = new Map<string, AggregatedAgent>();
    for (const { serverId, agents: directory } of hosts) {
      for (const agent of directory.values()) {
        if (agent.archivedAt && !options.includeArchived) continue;
        // Two hosts may each have an agent with the same id; the host's id in the key keeps both.
        const key = `${serverId}:${agent.id}`;
        const record = describeAgent(agent, serverId, labels.get(serverId) ?? serverId);
        const known = records.get(key);
        next.set(key, known && dequal(known, record) ? known : record);
      }
    }
    // Replaced, not added to, so that records of agents that are gone are let go of.
    records = next;
    const sorted = [...next.values()].toSorted(compareAgents);
    agents = isSameList(sorted, agents) ? agents : sorted;
    return agents;
  };
}
