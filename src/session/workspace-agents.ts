import type { AgentSnapshot } from "./agent-snapshot.ts";

/** Whether a workspace opens a tab for the agent by itself. Subagents stand with their parent, if that is here. */
export function isWorkspaceRootAgent(
  agent: Pick<AgentSnapshot, "parentAgentId" | "workspaceId">,
  parent: Pick<AgentSnapshot, "workspaceId"> | null | undefined,
): boolean {
  return !agent.parentAgentId || Boolean(parent && parent.workspaceId !== agent.workspaceId);
}

/** "close-only" asks nothing of the host. */
export type CloseAgentTabPolicy = "layout-only" | "archive-on-close" | "close-only";

/**
 * Closing the tab of an agent archives it, except for a subagent, which goes on with its parent, and for one that is
 * archived already and was only read.
 */
export function resolveCloseAgentTabPolicy(
  agent: Pick<AgentSnapshot, "parentAgentId" | "archivedAt"> | null | undefined,
): CloseAgentTabPolicy {
  if (agent?.parentAgentId) return "layout-only";
  return agent?.archivedAt ? "close-only" : "archive-on-close";
}
