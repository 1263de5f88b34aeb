/*
 * Works out one status per workspace from its agents, together with the time it began. Each agent
 * is turned into an entry, and the entry with the lowest priority number wins. Entries and the
 * whole map are then swapped for the previous ones where nothing changed, so callers can compare
 * by identity.
 */
import { deriveWorkspaceStateBucket, getWorkspaceStateBucketPriority } from "../protocol/agent-state-bucket.ts";
import type { WorkspaceStatus } from "../protocol/workspace-records.ts";
import type { AgentSnapshot } from "./agent-snapshot.ts";

/** The status that a workspace has from its agents, and since when. */
export interface WorkspaceAgentActivityEntry {
  status: WorkspaceStatus;
  enteredAt: Date | null;
}

export type WorkspaceAgentActivity = ReadonlyMap<string, WorkspaceAgentActivityEntry>;

function describeActivity(agent: AgentSnapshot): WorkspaceAgentActivityEntry {
  const status = deriveWorkspaceStateBucket({ ...agent, pendingPermissionCount: agent.pendingPermissions.length });
  const startedAt = agent.turn.phase === "open" ? agent.turn.startedAt : null;
  return { status, enteredAt: status === "running" ? startedAt : agent.attentionTimestamp };
}

/** The agent whose state matters most speaks for its workspace. Hands back what did not change. */
export function buildWorkspaceAgentActivityIndex(
  agents: ReadonlyMap<string, AgentSnapshot>,
  previous: WorkspaceAgentActivity,
): WorkspaceAgentActivity {
  const next = new Map<string, WorkspaceAgentActivityEntry>();
  for (const agent of agents.values()) {
    const { workspaceId } = agent;
    if (!workspaceId || agent.archivedAt) continue;
    const entry = describeActivity(agent);
    const known = next.get(workspaceId);
    // On equal priority the agent that comes first in the map stays, so its time is the one
    // reported.
    const isFirst =
      !known || getWorkspaceStateBucketPriority(entry.status) < getWorkspaceStateBucketPriority(known.status);
    if (isFirst) next.set(workspaceId, entry);
  }
  let isUnchanged = next.size === previous.size;
  for (const [workspaceId, entry] of next) {
    const known = previous.get(workspaceId);
    // Dates are compared by their time, as equal moments may be different objects; two nulls both
    // give undefined and match. A replaced workspace leaves the size equal but finds no known
    // entry here.
    if (known?.status === entry.status && known.enteredAt?.getTime() === entry.enteredAt?.getTime()) {
      next.set(workspaceId, known);
    } else isUnchanged = false;
  }
  return isUnchanged ? previous : next;
}
