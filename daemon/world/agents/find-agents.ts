import {
  fuzzyPolicyForToken,
  matchRanges,
  scoreMatch,
  scoreTextFields,
  tokenizeQuery,
  type MatchRange,
  type MatchScore,
} from "../../../src/base/fuzzy-match.ts";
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

/** Words may have typing errors, but no letters apart: weak finds would stand among good ones in a list by date. */
const searching = { typoTolerant: true, subsequence: false };

export interface FoundAgent {
  entry: FetchAgentsEntry;
  score: MatchScore;
}

/** Adds where the words were found, and how well that fits; nothing when one of them wasn't. */
export function searchAgent(entry: FetchAgentsEntry, search: string): FoundAgent | undefined {
  const { agent, project } = entry;
  const texts = {
    title: agent.title ?? "",
    branch: project.checkout.currentBranch ?? "",
    workspace: project.workspaceName ?? "",
    project: project.projectName,
  };
  const score = scoreTextFields(search, Object.values(texts), searching);
  if (!score) return undefined;
  const searchMatches = (["title", "branch", "workspace", "project"] as const).flatMap((field) => {
    const ranges = tokenizeQuery(search).flatMap((word) => findRanges(word, texts[field]));
    return ranges.length > 0 ? [{ field, ranges }] : [];
  });
  // The other way round than the score: more is better.
  return { score, entry: { ...entry, searchScore: -score.tier, searchMatches } };
}

function findRanges(word: string, text: string): MatchRange[] {
  const score = text ? scoreMatch(word, text, { subsequence: false, fuzzy: fuzzyPolicyForToken(word) }) : null;
  return score ? matchRanges(word, text, score) : [];
}
