/*
 * Registers the tabs for an agent and for a draft, which both open the same conversation
 * component. Their descriptors are hooks that read the stores, so a tab's label and status follow
 * what happens in the session. An agent's tab is described from the host's session, a draft's from
 * the create flow that is pending under its draft id.
 */
import { useTranslation } from "react-i18next";
import { shallow } from "zustand/shallow";
import { definePanel } from "@/panels/registry/panel-registry";
import { deriveAgentStateBucket } from "@/protocol/agent-state-bucket";
import { useProviderIcon } from "@/providers/icons/use-provider-icon";
import { isActiveCreateFlowForDraft } from "@/session/create-flow/create-flow-store";
import { useCreateFlowStore } from "@/session/create-flow/use-create-flow-store";
import { findAgent, selectAgentTurnPresentation } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { SquarePen } from "@/ui/icons";
import { AgentConversationPanel } from "./agent-conversation-panel";
import { formatProviderLabel, resolveWorkspaceAgentTabLabel } from "./agent-tab-label";

/** Used until the host has told of the agent. */
const FALLBACK_PROVIDER = "codex";

export const agentPanelRegistration = definePanel("agent", {
  component: AgentConversationPanel,
  useDescriptor({ agentId }, { serverId }) {
    // The selector builds a new object at each call, so shallow compares its fields; by identity
    // alone the result would count as changed at each store update.
    const { provider, title, statusBucket } = useSessionStore(({ sessions }) => {
      const session = sessions.get(serverId);
      const agent = findAgent(session, agentId);
      // A turn in progress outweighs the stored status: whatever agent.status says, the bucket is
      // then derived from "running".
      const isActive = agent && selectAgentTurnPresentation(session, agentId).isActive;
      return {
        provider: agent?.provider ?? FALLBACK_PROVIDER,
        title: resolveWorkspaceAgentTabLabel(agent?.title),
        statusBucket: agent
          ? deriveAgentStateBucket({
              status: isActive ? "running" : agent.status,
              pendingPermissionCount: agent.pendingPermissions.length,
              requiresAttention: agent.requiresAttention,
              attentionReason: agent.attentionReason,
            })
          : null,
      };
    }, shallow);
    const icon = useProviderIcon(provider, serverId);
    const subtitle = `${formatProviderLabel(provider)} agent`;
    return {
      label: title ?? "",
      subtitle,
      tooltip: title ?? subtitle,
      titleState: title ? "ready" : "loading",
      icon,
      statusBucket,
    };
  },
});

export const draftPanelRegistration = definePanel("draft", {
  component: AgentConversationPanel,
  useDescriptor({ draftId }, { serverId }) {
    const { t } = useTranslation();
    /** Null unless its agent is being made. */
    const prompt = useCreateFlowStore(({ pendingByDraftId }) => {
      const pending = pendingByDraftId.get(draftId);
      return pending && isActiveCreateFlowForDraft({ draftId, serverId, pending }) ? pending.text.trim() : null;
    });
    // An empty prompt is not the same as none. If the pending text is only spaces, it is trimmed
    // to "": the label falls back to that of a new agent, while the subtitle and the status, which
    // test for null, still show that an agent is being made.
    const label = prompt || t("panels.draft.newAgent");
    return {
      label,
      subtitle: t(prompt === null ? "panels.draft.newAgent" : "panels.draft.creatingAgent"),
      tooltip: label,
      titleState: "ready",
      icon: SquarePen,
      statusBucket: prompt === null ? null : "running",
    };
  },
});
