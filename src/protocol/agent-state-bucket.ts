import type { AgentAttentionReason, AgentStatus } from "./agent-records.ts";
import type { WorkspaceStatus } from "./workspace-records.ts";

/** What matters most to a person comes first: in lists, and where one bucket speaks for several agents. */
export const STATUS_BUCKET_ORDER: readonly WorkspaceStatus[] = [
  "needs_input",
  "failed",
  "attention",
  "running",
  "done",
];

/** The smaller number describes a workspace that several agents share. */
export function getWorkspaceStateBucketPriority(bucket: WorkspaceStatus): number {
  return STATUS_BUCKET_ORDER.indexOf(bucket);
}

export interface AgentState {
  status: AgentStatus;
  pendingPermissionCount?: number;
  requiresAttention?: boolean;
  attentionReason?: AgentAttentionReason | null;
}

export function deriveAgentStateBucket(agent: AgentState): WorkspaceStatus {
  const attention = agent.requiresAttention ? (agent.attentionReason ?? "finished") : undefined;
  if (agent.pendingPermissionCount || attention === "permission") return "needs_input";
  if (agent.status === "error") return "failed";
  // A turn under way outdates what the last one left to look at.
  if (agent.status === "running" || agent.status === "initializing") return "running";
  if (attention === "error") return "failed";
  return attention ? "attention" : "done";
}

/** What an agent adds to the state of its workspace, where a failure counts until a person has seen it. */
export function deriveWorkspaceStateBucket(agent: AgentState): WorkspaceStatus {
  const bucket = deriveAgentStateBucket(agent);
  return bucket === "failed" && agent.requiresAttention === false ? "done" : bucket;
}
