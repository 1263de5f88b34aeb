import { hostSupportsFeature } from "@/protocol/server-info";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { normalizeWorkspacePath } from "@/session/workspace-identity";

/**
 * Older hosts do not say to which workspace an agent belongs: there a directory is a workspace, and its path the id.
 * Hands back the same agent where nothing is missing.
 */
export function applyLegacyDaemonWorkspaceOwnership(owned: { serverId: string; agent: AgentSnapshot }): AgentSnapshot {
  const { serverId, agent } = owned;
  const session = sessionStore.getState().sessions.get(serverId);
  if (agent.workspaceId || hostSupportsFeature(session?.serverInfo, "workspaceMultiplicity")) return agent;
  const known = findAgent(session, agent.id);
  const path = normalizeWorkspacePath(agent.cwd);
  const workspaces = [...(session?.workspaces.values() ?? [])];
  const workspaceId =
    known?.workspaceId ??
    workspaces.find((workspace) => path && normalizeWorkspacePath(workspace.workspaceDirectory) === path)?.id ??
    path;
  if (!workspaceId) return agent;
  return { ...agent, workspaceId, projectPlacement: agent.projectPlacement ?? known?.projectPlacement };
}
