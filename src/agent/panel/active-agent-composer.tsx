import type { ClientSlashCommand } from "@/composer/autocomplete/slash-commands";
import { Composer } from "@/composer/composer";
import { isNative } from "@/device/platform";
import { useArchiveAgent } from "@/host-runtime/use-archive-agent";
import { usePaneContext } from "@/panels/panes/pane-context";
import type { useInputDraft } from "@/providers/form/use-input-draft";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";
import { toErrorMessage } from "@/base/error-message";
import { findAgent } from "@/session/session-selectors";
import { useToast } from "@/ui/overlays/toast";
import { useChatComposer } from "../chat/use-chat-composer";
import { buildDraftAgentSetup } from "../fork/draft-agent-setup";

interface Props {
  agentId: string;
  cwd: string;
  draftKey: string;
  draft: ReturnType<typeof useInputDraft>;
  isCompactLayout: boolean;
  /** To be called when the person comes to the agent. */
  onRead: () => void;
  onMessageSent: () => void;
}

/** The composer of a living agent, with what only its tab can do: end the agent, or begin afresh in its place. */
export function ActiveAgentComposer(props: Props) {
  const { agentId, isCompactLayout, onRead, onMessageSent } = props;
  const { serverId, workspaceId, tabId, retargetCurrentTab } = usePaneContext();
  const toast = useToast();
  const { archiveAgent } = useArchiveAgent();
  const workspaceKey = buildWorkspaceKey({ serverId, workspaceId });
  const composer = useChatComposer(props);

  /** The tab goes at once, and the agent after it. */
  async function runClientCommand({ kind }: ClientSlashCommand): Promise<void> {
    const agent = findAgent(sessionStore.getState().sessions.get(serverId), agentId);
    if (!agent) throw new Error("Agent not found");
    const layouts = getWorkspaceLayoutStore().getState();
    layouts.unpinAgent(workspaceKey, agentId);
    layouts.hideAgent(workspaceKey, agentId);
    if (kind === "replace-agent-with-draft")
      retargetCurrentTab({ kind: "draft", draftId: generateDraftId(), setup: buildDraftAgentSetup(agent) });
    else layouts.closeTab(workspaceKey, tabId);
    try {
      await archiveAgent({ serverId, agentId });
    } catch (error) {
      // The composer is gone with its tab, and the agent is still there.
      layouts.openTab({ workspaceKey, target: { kind: "agent", agentId }, intent: "background" });
      toast.error(toErrorMessage(error));
      throw error;
    }
  }

  return (
    <Composer
      {...composer}
      agentId={agentId}
      isCompactLayout={isCompactLayout}
      onClientSlashCommand={runClientCommand}
      blurOnSubmit={isNative}
      onAttentionInputFocus={onRead}
      onAttentionPromptSend={onRead}
      onMessageSent={onMessageSent}
    />
  );
}
