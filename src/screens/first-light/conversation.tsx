/*
 * Shows an agent's stream with the composer below it. The session store feeds the stream, while a
 * draft keyed by host and agent feeds the composer and receives the text of a rewind. A ref to the
 * stream's handle joins the two halves: a sent message or a finished rewind scrolls the stream to
 * its end. A message that could not be sent goes back to the draft under the same key.
 */
import { useMemo, useRef, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { shallow } from "zustand/shallow";
import { RewindComposerRestoreProvider } from "@/agent/messages/rewind/rewind-composer-restore";
import { streamColumn } from "@/agent/stream/layout/stream-column";
import { AgentStreamView } from "@/agent/stream/view/agent-stream-view";
import type { AgentStreamViewHandle } from "@/agent/stream/view/agent-stream-view-props";
import { FileDropZone } from "@/composer/attachments/file-drop/file-drop-zone";
import { Composer } from "@/composer/composer";
import { usePaneContext, usePaneFocus } from "@/panels/panes/pane-context";
import { useInputDraft } from "@/providers/form/use-input-draft";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { getActiveMessageSubmissions } from "@/session/message-submissions";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { useToast } from "@/ui/overlays/toast";
import { HostAbsenceNotice } from "../hosts/host-absence-notice";

/**
 * One shared array for agents without a stream. A fresh array from the selector on each call would
 * look like a change each time and could keep the component rendering without end.
 */
const none: StreamItem[] = [];

/**
 * Agents are looked up inside the session of their host, so it takes both ids to find one.
 */
interface Owner {
  serverId: string;
  agentId: string;
}

/**
 * A component of its own, so that the frequent changes of the stream render this part again and
 * leave the composer alone.
 */
function Stream({ serverId, agentId, view }: Owner & { view: RefObject<AgentStreamViewHandle | null> }) {
  const toast = useToast();
  const { openFileInWorkspace } = usePaneContext();
  const agent = useSessionStore(({ sessions }) => sessions.get(serverId)?.agents.get(agentId));
  const streamItems = useSessionStore(({ sessions }) => sessions.get(serverId)?.agentStreamTail.get(agentId) ?? none);
  const permissions = useSessionStore(({ sessions }) => sessions.get(serverId)?.pendingPermissions);
  // The shallow comparison looks at the members, so a new list with the same submissions causes no
  // render.
  const submissions = useSessionStore(
    ({ sessions }) => getActiveMessageSubmissions(sessions.get(serverId)?.messageSubmissions.get(agentId)),
    shallow,
  );
  const turn = useSessionStore(({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId), shallow);
  // A missing session or a missing entry counts as not ready, since just an explicit true passes.
  const isHistoryReady = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agentAuthoritativeHistoryApplied.get(agentId) === true,
  );
  // Until the session holds the agent and its permissions, an empty view of the same flexible
  // height keeps the composer at the bottom.
  if (!agent || !permissions) return <View style={styles.nothing} />;
  return (
    <AgentStreamView
      ref={view}
      serverId={serverId}
      agentId={agentId}
      context={agent}
      streamItems={streamItems}
      pendingPermissions={permissions}
      pendingMessageSubmissions={submissions}
      turnPresentation={turn}
      isAuthoritativeHistoryReady={isHistoryReady}
      toast={toast}
      onOpenWorkspaceFile={openFileInWorkspace}
    />
  );
}

/** What was said between the person and an agent, live, and what the person says next. */
export function Conversation({ serverId, agentId }: Owner) {
  const { t } = useTranslation();
  const view = useRef<AgentStreamViewHandle>(null);
  // Does nothing while the stream is not mounted, because the ref is then null.
  const scrollToEnd = () => view.current?.scrollToBottom();
  // Selecting the plain string spares a render when something else about the agent changes. It is
  // empty until the agent is known.
  const cwd = useSessionStore(({ sessions }) => sessions.get(serverId)?.agents.get(agentId)?.cwd ?? "");
  const draftKey = buildDraftStoreKey({ serverId, agentId });
  const draft = useInputDraft(draftKey);
  const { isInteractive } = usePaneFocus();
  const { workspaceId } = usePaneContext();
  const scopeKey = buildWorkspaceAttachmentScopeKey({ serverId, workspaceId, cwd });
  // Keeps the same array until the key changes, so that the composer is not given a new list on
  // each render.
  const scopeKeys = useMemo(() => [scopeKey], [scopeKey]);
  // A rewind writes through replaceText and typing through editText, but both are given the same
  // text source, so they work on one draft.
  return (
    <FileDropZone style={styles.zone}>
      <RewindComposerRestoreProvider
        textSource={draft.textSource}
        setText={draft.replaceText}
        onRewindComplete={scrollToEnd}
      >
        <Stream serverId={serverId} agentId={agentId} view={view} />
      </RewindComposerRestoreProvider>
      <View style={styles.below}>
        <View style={styles.dock}>
          <HostAbsenceNotice serverId={serverId} hint={t("hostAbsence.draftStays")} />
          <Composer
            serverId={serverId}
            agentId={agentId}
            workspaceId={workspaceId}
            cwd={cwd}
            attachmentScopeKeys={scopeKeys}
            isPaneFocused={isInteractive}
            textSource={draft.textSource}
            onChangeText={draft.editText}
            textReplacement={draft.textReplacement}
            attachments={draft.attachments}
            onChangeAttachments={draft.setAttachments}
            clearDraft={draft.clear}
            onReturnUnsent={(unsent) => returnToDraft(draftKey, unsent)}
            autoFocus
            autoFocusKey={String(draft.attachmentFocusRequestId)}
            onMessageSent={scrollToEnd}
          />
        </View>
      </View>
    </FileDropZone>
  );
}

/**
 * The dock clears the device's bottom edge or the keyboard, whichever needs more. With spacing[4]
 * at 16, a bottom inset of 34 and no keyboard give 34; a keyboard of 300 gives 316.
 */
const styles = StyleSheet.create(({ spacing }, { insets }) => ({
  zone: { flex: 1 },
  nothing: { flex: 1 },
  below: { paddingHorizontal: { xs: spacing[2], md: spacing[4] } },
  dock: {
    ...streamColumn,
    gap: spacing[3],
    paddingTop: spacing[2],
    paddingBottom: Math.max(insets.bottom, insets.ime + spacing[4]),
  },
}));
