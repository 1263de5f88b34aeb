import { router } from "expo-router";
import { sessionStore } from "@/session/session-store";
import { resolveNavigateToAgent, type AgentPlace, type AgentRoute } from "./agent-navigation";
import { navigateToWorkspace } from "./go-to-workspace";

export function navigateToAgent(agent: AgentPlace): AgentRoute {
  return resolveNavigateToAgent(agent, {
    readAgentNavTarget({ serverId, agentId }) {
      const session = sessionStore.getState().sessions.get(serverId);
      const known = session?.agents.get(agentId) ?? session?.agentDetails.get(agentId);
      return { agentWorkspaceId: known?.workspaceId };
    },
    navigateToWorkspace,
    navigateToHostAgent: (route) => router.navigate(route),
  });
}
