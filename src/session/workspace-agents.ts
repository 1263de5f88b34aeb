import type { AgentSnapshot } from "./agent-snapshot.ts";

/** Whether a workspace opens a tab for the agent by itself. Subagents stand with their parent, if that is here. */
export function isWorkspaceRootAgent(
  agent: Pick<AgentSnapshot, "parentAgentId" | "workspaceId">,
  parent: Pick<AgentSnapshot, "workspaceId"> | null | undefined,
): boolean {
  return !agent.parentAgentId || Boolean(parent && parent.workspaceId !== agent.workspaceId);
}

/** Closing the tab of an agent archives it, except for a subagent, which goes on with its parent. */
export function resolveCloseAgentTabPolicy(
  agent: Pick<AgentSnapshot, "parentAgentId"> | null | undefined,
): "layout-only" | "archive-on-close" {
  return agent?.parentAgentId ? "layout-only" : "archive-on-close";
}
