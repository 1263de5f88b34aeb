import { deriveAgentStateBucket, getWorkspaceStateBucketPriority } from "../../../src/protocol/agent-state-bucket.ts";
import type { FetchAgentsEntry, FetchAgentsFilter } from "../../../src/protocol/agent-messages.ts";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";

/** Whether the agent belongs in a list of this kind. */
export function createAgentTest(
  { labels = {}, projectKeys, statuses, includeArchived, requiresAttention, thinkingOptionId }: FetchAgentsFilter = {},
  projectKeyOf: (agent: AgentSnapshotPayload) => string,
): (agent: AgentSnapshotPayload) => boolean {
  return (agent) =>
    (includeArchived || !agent.archivedAt) &&
    Object.entries(labels).every(([name, value]) => agent.labels[name] === value) &&
    (!projectKeys || projectKeys.includes(projectKeyOf(agent))) &&
    (!statuses || statuses.includes(agent.status)) &&
    (requiresAttention === undefined || Boolean(agent.requiresAttention) === requiresAttention) &&
    (thinkingOptionId === undefined || (agent.thinkingOptionId ?? null) === thinkingOptionId);
}

/** What lists of agents can be sorted by. */
export const agentSortValues = {
  status_priority: (agent: AgentSnapshotPayload) => {
    const state = { ...agent, pendingPermissionCount: agent.pendingPermissions.length };
    return getWorkspaceStateBucketPriority(deriveAgentStateBucket(state));
  },
  created_at: ({ createdAt }: AgentSnapshotPayload) => createdAt,
  updated_at: ({ updatedAt }: AgentSnapshotPayload) => updatedAt,
  title: ({ title }: AgentSnapshotPayload) => (title ?? "").toLowerCase(),
};

const searchedFields = { title: 4, branch: 3, workspace: 2, project: 1 };

/** Adds where the text was found, and how well that fits; nothing when it wasn't. */
export function searchAgent(entry: FetchAgentsEntry, search: string): FetchAgentsEntry | undefined {
  const { agent, project } = entry;
  const texts = {
    title: agent.title,
    branch: project.checkout.currentBranch,
    workspace: project.workspaceName,
    project: project.projectName,
  };
  const searchMatches = (["title", "branch", "workspace", "project"] as const).flatMap((field) => {
    const ranges = findRanges(texts[field] ?? "", search);
    return ranges.length > 0 ? [{ field, ranges }] : [];
  });
  const searchScore = Math.max(...searchMatches.map(({ field }) => searchedFields[field]));
  return searchMatches.length > 0 ? { ...entry, searchScore, searchMatches } : undefined;
}

function findRanges(text: string, search: string): { start: number; length: number }[] {
  const needle = search.trim().toLowerCase();
  if (!needle) return [];
  const parts = text.toLowerCase().split(needle).slice(0, -1);
  let start = 0;
  return parts.map((part) => {
    const range = { start: start + part.length, length: needle.length };
    start = range.start + needle.length;
    return range;
  });
}
