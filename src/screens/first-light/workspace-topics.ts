import { deriveAgentStateBucket, getWorkspaceStateBucketPriority } from "@/protocol/agent-state-bucket";
import type { AgentSnapshot } from "@/session/agent-snapshot";

type Agents = ReadonlyMap<string, AgentSnapshot>;

const known = new WeakMap<Agents, ReadonlyMap<string, string>>();

function getPriority(agent: AgentSnapshot): number {
  const pendingPermissionCount = agent.pendingPermissions.length;
  return getWorkspaceStateBucketPriority(deriveAgentStateBucket({ ...agent, pendingPermissionCount }));
}

/**
 * What each workspace is about: the title of the agent that gives it its status, of several the newest. Looked for once,
 * however many rows ask.
 */
export function getWorkspaceTopics(agents: Agents): ReadonlyMap<string, string> {
  const before = known.get(agents);
  if (before) return before;
  const topics = new Map<string, string>();
  const lastOneCounts = [...agents.values()]
    .filter(({ archivedAt }) => !archivedAt)
    .toSorted((one, other) => getPriority(other) - getPriority(one) || Number(one.createdAt) - Number(other.createdAt));
  for (const { workspaceId, title } of lastOneCounts) if (workspaceId) topics.set(workspaceId, title ?? "");
  known.set(agents, topics);
  return topics;
}
