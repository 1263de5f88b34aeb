/*
 * Supplies the choice of an agent's address with the session store and the router.
 */
import { router } from "expo-router";
import { sessionStore } from "@/session/session-store";
import { findAgent } from "@/session/session-selectors";
import { resolveNavigateToAgent, type AgentPlace, type AgentRoute } from "./agent-navigation";
import { navigateToWorkspace } from "./go-to-workspace";

export function navigateToAgent(agent: AgentPlace): AgentRoute {
  return resolveNavigateToAgent(agent, {
    readAgentNavTarget({ serverId, agentId }) {
      const session = sessionStore.getState().sessions.get(serverId);
      // Read afresh at each call; an agent that is not found gives undefined, which leads to its
      // own address.
      return { agentWorkspaceId: findAgent(session, agentId)?.workspaceId };
    },
    navigateToWorkspace,
    navigateToHostAgent: (route) => router.navigate(route),
  });
}
