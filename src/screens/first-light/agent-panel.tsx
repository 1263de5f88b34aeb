/*
 * Defines the panel that shows an agent's conversation in a tab. The pane supplies the host and
 * the tab's target the agent, and the descriptor reads that agent from the session store to name
 * the tab.
 */
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import { deriveAgentStateBucket } from "@/protocol/agent-state-bucket";
import { useSessionStore } from "@/session/use-session-store";
import { Bot } from "@/ui/icons";
import { Conversation } from "./conversation";

function AgentPanel() {
  const { serverId } = usePaneContext();
  const { agentId } = usePaneTarget("agent");
  // The key remounts the conversation when the pane's target becomes another agent, so no
  // component state passes between them.
  return <Conversation key={agentId} serverId={serverId} agentId={agentId} />;
}

export const agentPanel = definePanel("agent", {
  component: AgentPanel,
  useDescriptor({ agentId }, { serverId }) {
    const agent = useSessionStore(({ sessions }) => sessions.get(serverId)?.agents.get(agentId));
    // An agent without a title is called by its provider and its title counts as loading; an
    // unknown agent has an empty label and no status.
    const label = agent?.title ?? agent?.provider ?? "";
    return {
      label,
      subtitle: agent?.provider ?? "",
      tooltip: label,
      titleState: agent?.title ? "ready" : "loading",
      icon: Bot,
      statusBucket: agent
        ? deriveAgentStateBucket({ ...agent, pendingPermissionCount: agent.pendingPermissions.length })
        : null,
    };
  },
});
