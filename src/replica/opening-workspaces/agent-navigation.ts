import { buildHostAgentDetailRoute } from "@/navigation/host-routes";
import { normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";
import type { WorkspaceNavigationInput, WorkspaceRoute } from "./workspace-navigation";

export interface AgentPlace {
  serverId: string;
  agentId: string;
  workspaceId?: string | null | undefined;
  /** Its tab stays, whatever else is looked at. */
  pin?: boolean;
}

export type AgentRoute = WorkspaceRoute | ReturnType<typeof buildHostAgentDetailRoute>;

export interface AgentNavigationOperations {
  /** Where the app knows the agent to be at home. */
  readAgentNavTarget: (agent: { serverId: string; agentId: string }) => { agentWorkspaceId: string | null | undefined };
  navigateToWorkspace: (input: WorkspaceNavigationInput) => WorkspaceRoute;
  navigateToHostAgent: (route: ReturnType<typeof buildHostAgentDetailRoute>) => void;
}

/** Shows an agent in its workspace; when that is not known, at an address that finds it out. Gives the address. */
export function resolveNavigateToAgent(
  { serverId, agentId, workspaceId: given, pin }: AgentPlace,
  { readAgentNavTarget, navigateToWorkspace, navigateToHostAgent }: AgentNavigationOperations,
): AgentRoute {
  const workspaceId = normalizeWorkspaceOpaqueId(given || readAgentNavTarget({ serverId, agentId }).agentWorkspaceId);
  if (workspaceId)
    return navigateToWorkspace({ serverId, workspaceId, target: { kind: "agent", agentId }, ...(pin && { pin }) });
  const route = buildHostAgentDetailRoute(serverId, agentId);
  navigateToHostAgent(route);
  return route;
}
