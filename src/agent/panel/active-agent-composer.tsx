import { useMemo } from "react";
import type { ClientSlashCommand } from "@/composer/autocomplete/slash-commands";
import { Composer } from "@/composer/composer";
import { isNative } from "@/device/platform";
import { useArchiveAgent } from "@/host-runtime/use-archive-agent";
import { openWorkspaceChanges } from "@/panels/open-targets/open-workspace-target";
import { usePaneContext, usePaneFocus } from "@/panels/panes/pane-context";
import type { useInputDraft } from "@/providers/form/use-input-draft";
import type { WorkspaceAttachment } from "@/session/composer-attachment";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";
import { toErrorMessage } from "@/base/error-message";
import { useToast } from "@/ui/overlays/toast";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { buildDraftAgentSetup } from "../fork/draft-agent-setup";
import { findAgent } from "./chat-agent";

interface Props {
  agentId: string;
  cwd: string;
  draftKey: string;
  draft: ReturnType<typeof useInputDraft>;
  isCompactLayout: boolean;
  /** The person turns to the agent. */
  onRead: () => void;
  onMessageSent: () => void;
}

/** The composer of a living agent, with what only its tab can do: end the agent, or begin afresh in its place. */
export function ActiveAgentComposer(props: Props) {
  const { agentId, cwd, draftKey, draft, isCompactLayout, onRead, onMessageSent } = props;
  const { serverId, workspaceId, tabId, retargetCurrentTab } = usePaneContext();
  const { isInteractive } = usePaneFocus();
  const toast = useToast();
  const { archiveAgent } = useArchiveAgent();
  const isCompactWindow = useIsCompactFormFactor();
  const { openInSidePane: preferences } = useAppSettings().settings;
  const workspaceKey = buildWorkspaceKey({ serverId, workspaceId });
  const scopeKey = buildWorkspaceAttachmentScopeKey({ serverId, workspaceId, cwd });
  const scopeKeys = useMemo(() => [scopeKey], [scopeKey]);

  const openAttachment = ({ kind }: WorkspaceAttachment) => {
    if (kind !== "review") return;
    const checkout = { serverId, cwd, isGit: true };
    openWorkspaceChanges({ isCompact: isCompactWindow, workspaceKey, checkout, preferences });
  };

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
      serverId={serverId}
      agentId={agentId}
      workspaceId={workspaceId}
      cwd={cwd}
      isPaneFocused={isInteractive}
      isCompactLayout={isCompactLayout}
      textSource={draft.textSource}
      onChangeText={draft.editText}
      textReplacement={draft.textReplacement}
      attachments={draft.attachments}
      onChangeAttachments={draft.setAttachments}
      attachmentScopeKeys={scopeKeys}
      onOpenWorkspaceAttachment={openAttachment}
      clearDraft={draft.clear}
      onReturnUnsent={(unsent) => returnToDraft(draftKey, unsent)}
      onClientSlashCommand={runClientCommand}
      blurOnSubmit={isNative}
      autoFocus
      autoFocusKey={String(draft.attachmentFocusRequestId)}
      onAttentionInputFocus={onRead}
      onAttentionPromptSend={onRead}
      onMessageSent={onMessageSent}
    />
  );
}
