import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useAgentAttentionClear } from "@/host-runtime/use-agent-attention-clear";
import { usePaneContext, usePaneFocus } from "@/panels/panes/pane-context";
import { useInputDraft } from "@/providers/form/use-input-draft";
import { RenderProfile } from "@/rich-text/render-profile";
import { IsReaderHereContext } from "@/rich-text/reveal/use-revealed-text";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { Button } from "@/ui/controls/button";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { MessageSquare } from "@/ui/icons";
import { useToastHost } from "@/ui/overlays/toast-host";
import { hexColorWithAlpha } from "@/ui/theme/color-alpha";
import { useStableEvent } from "@/ui/use-stable-event";
import { ChatSurface } from "../chat/chat-surface";
import { ComposerArea } from "../chat/composer-area";
import { RewindComposerRestoreProvider } from "../messages/rewind/rewind-composer-restore";
import { streamColumn } from "../stream/layout/stream-column";
import type { AgentStreamViewHandle } from "../stream/view/agent-stream-view-props";
import { ActiveAgentComposer } from "./active-agent-composer";
import type { AgentScreenSync } from "./agent-screen-state";
import { AgentStreamSection } from "./agent-stream-section";
import { ArchivedAgentCallout } from "./archived-agent-callout";
import type { ChatAgent } from "./chat-agent";
import { AgentLoadErrorView } from "./panel-message";
import { TimelineSyncStatus } from "./timeline-sync-status";
import { useRoomForQuestion } from "./use-room-for-question";

interface Props {
  agent: ChatAgent;
  sync: AgentScreenSync;
  /** Why there is nothing to show of the conversation. */
  historyError: string | null;
  /** What is shown is what the host holds. */
  isHistorySynced: boolean;
  isArchiving: boolean;
  onRetry: () => void;
}

/** Whoever types looks at the letters. So long after the last one the conversation has the eyes again. */
const TYPING_PAUSE_MS = 500;

/** A conversation, and below it where the person writes. Typing draws nothing of the first, a streamed word nothing of the second. */
export function ChatAgentReadyContent({ agent, sync, historyError, isHistorySynced, isArchiving, onRetry }: Props) {
  const { t } = useTranslation();
  const { id: agentId, cwd, archivedAt } = agent;
  const { serverId } = usePaneContext();
  const { isInteractive } = usePaneFocus();
  const { api, toast, dismiss } = useToastHost();
  const stream = useRef<AgentStreamViewHandle>(null);
  const scrollToEnd = useStableEvent(() => stream.current?.scrollToBottom());
  const draftKey = buildDraftStoreKey({ serverId, agentId });
  const draft = useInputDraft(draftKey);
  const typedAt = useRef(-Infinity);
  useEffect(() => draft.textSource.subscribe(() => (typedAt.current = performance.now())), [draft.textSource]);
  const isReaderHere = useStableEvent(() => isInteractive && performance.now() - typedAt.current > TYPING_PAUSE_MS);
  const clearAttention = useAgentAttentionClear({ serverId, agentId, isScreenFocused: isInteractive });
  const { isComposerAway, bringComposerBack, focusHandlers } = useRoomForQuestion({
    serverId,
    agentId,
    textSource: draft.textSource,
  });
  const hasComposer = !archivedAt && !isArchiving;
  const hasFailed = sync === "failed" || sync === "retrying";
  return (
    <RewindComposerRestoreProvider
      textSource={draft.textSource}
      setText={draft.replaceText}
      onRewindComplete={scrollToEnd}
    >
      <ChatSurface disabled={isArchiving}>
        {historyError === null ? (
          <>
            <RenderProfile id={`AgentStreamSection:${agentId}`}>
              <IsReaderHereContext value={isReaderHere}>
                <AgentStreamSection
                  view={stream}
                  agent={agent}
                  isHistorySynced={isHistorySynced}
                  hasComposer={hasComposer && !isComposerAway}
                  toast={api}
                />
              </IsReaderHereContext>
            </RenderProfile>
            {hasFailed && <TimelineSyncErrorCallout isRetrying={sync === "retrying"} onRetry={onRetry} />}
          </>
        ) : (
          <AgentLoadErrorView message={historyError} onRetry={onRetry} />
        )}
        <RenderProfile id={`AgentComposerSection:${agentId}`}>
          {!isArchiving && (
            <ComposerArea serverId={serverId} isConnectingTold={sync === "reconnecting"} hasField={!archivedAt}>
              {(layout) =>
                archivedAt ? (
                  <ArchivedAgentCallout serverId={serverId} agentId={agentId} />
                ) : (
                  <>
                    <View {...focusHandlers} style={isComposerAway ? styles.away : styles.composer}>
                      <ActiveAgentComposer
                        {...layout}
                        agentId={agentId}
                        cwd={cwd}
                        draftKey={draftKey}
                        draft={draft}
                        onRead={clearAttention}
                        onMessageSent={scrollToEnd}
                      />
                    </View>
                    {isComposerAway && (
                      <Button size="sm" variant="ghost" leftIcon={MessageSquare} onPress={bringComposerBack}>
                        {t("composer.input.accessibilityLabel")}
                      </Button>
                    )}
                  </>
                )
              }
            </ComposerArea>
          )}
        </RenderProfile>
        <>
          <TimelineSyncStatus sync={sync} toast={toast} onDismiss={dismiss} />
          {isArchiving && <ArchivingOverlay />}
        </>
      </ChatSurface>
    </RewindComposerRestoreProvider>
  );
}

function TimelineSyncErrorCallout({ isRetrying, onRetry }: { isRetrying: boolean; onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <View style={styles.rail}>
      <View testID="agent-timeline-sync-error" role="alert" style={styles.callout}>
        <Text style={styles.muted}>{t("agentPanel.states.timelineSyncFailed")}</Text>
        <Button size="sm" disabled={isRetrying} testID="agent-timeline-sync-retry" onPress={onRetry}>
          {t(isRetrying ? "agentPanel.states.timelineSyncRetrying" : "common.actions.retry")}
        </Button>
      </View>
    </View>
  );
}

function ArchivingOverlay() {
  const { t } = useTranslation();
  return (
    <View testID="agent-archiving-overlay" role="status" style={styles.overlay}>
      <LoadingSpinner size="large" />
      <Text style={styles.title}>{t("agentPanel.states.archivingTitle")}</Text>
      <Text style={styles.muted}>{t("agentPanel.states.archivingSubtitle")}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  composer: { flexShrink: 1 },
  away: { display: "none" },
  rail: { ...streamColumn, paddingVertical: spacing[2] },
  callout: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[3],
    paddingVertical: spacing[2],
    paddingHorizontal: spacing[3],
    borderWidth: borderWidth[1],
    borderRadius: borderRadius.lg,
    borderColor: colors.statusDanger,
  },
  muted: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  overlay: {
    position: "absolute",
    inset: 0,
    zIndex: 50,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[2],
    backgroundColor: hexColorWithAlpha(colors.surface0, 0.86),
  },
  title: { color: colors.foreground, ...text.bodyStrong },
}));
