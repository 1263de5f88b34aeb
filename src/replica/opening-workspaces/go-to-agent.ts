import { router } from "expo-router";
import { buildHostAgentDetailRoute } from "@/navigation/host-routes";
import { sessionStore } from "@/session/session-store";
import { navigateToWorkspace } from "./go-to-workspace";

interface AgentPlace {
  serverId: string;
  agentId: string;
  workspaceId?: string | null | undefined;
  pin?: boolean;
}

/** Where the app knows an agent to be at home. */
export function findAgentWorkspaceId(serverId: string, agentId: string): string | null {
  const session = sessionStore.getState().sessions.get(serverId);
  const agent = session?.agents.get(agentId) ?? session?.agentDetails.get(agentId);
  return agent?.workspaceId || null;
}

/** Shows an agent in its workspace; when that is not known, at an address that finds it out. */
export function navigateToAgent({ serverId, agentId, workspaceId: given, pin }: AgentPlace): void {
  const workspaceId = given || findAgentWorkspaceId(serverId, agentId);
  if (!workspaceId) return router.navigate(buildHostAgentDetailRoute(serverId, agentId));
  navigateToWorkspace({ serverId, workspaceId, target: { kind: "agent", agentId }, ...(pin && { pin }) });
}
