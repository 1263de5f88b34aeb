import { useArchiveAgent } from "@/host-runtime/use-archive-agent";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { useTranslation } from "react-i18next";
import { WorkspaceDraftAgentTab } from "../draft/workspace-draft-agent-tab";
import { ChatAgentReadyContent } from "./chat-agent-ready-content";
import { AgentSessionUnavailableState } from "./agent-session-unavailable-state";
import { AgentLoadErrorView, PanelMessage } from "./panel-message";
import { useAgentScreen } from "./use-agent-screen";

/** The panel of an agent, from its first draft on: the tab stays the same when the agent is there. */
export function AgentConversationPanel() {
  const { target } = usePaneContext();
  switch (target.kind) {
    case "draft":
      return <WorkspaceDraftAgentTab key={target.draftId} />;
    case "agent":
      return <AgentPanel key={target.agentId} />;
    default:
      throw new Error("AgentConversationPanel requires an agent or draft target");
  }
}

function AgentPanel() {
  const { t } = useTranslation();
  const { serverId } = usePaneContext();
  const { agentId } = usePaneTarget("agent");
  const { state, isHistorySynced, retry } = useAgentScreen(serverId, agentId);
  const isArchiving = useArchiveAgent().isArchivingAgent({ serverId, agentId });
  switch (state.kind) {
    case "not_found":
      return <PanelMessage testID="agent-not-found" title={t("agentPanel.states.notFound")} />;
    case "error":
      return <AgentLoadErrorView message={state.message} onRetry={retry} />;
    case "resolving":
      return <AgentSessionUnavailableState serverId={serverId} />;
    case "ready":
      return (
        <ChatAgentReadyContent
          agent={state.agent}
          sync={state.sync}
          historyError={state.historyError}
          isHistorySynced={isHistorySynced}
          isArchiving={isArchiving}
          onRetry={retry}
        />
      );
  }
}
