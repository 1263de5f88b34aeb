import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { MessageOuterSpacingProvider } from "@/agent/outer-spacing";
import { AssistantFileLinkResolverProvider } from "@/agent/messages/links/file-link-resolver";
import { RewindComposerRestoreProvider } from "@/agent/messages/rewind/rewind-composer-restore";
import { joinMessageParts } from "@/agent/stream/join-message-parts";
import { prepareToolCallHistory, projectToolCallDetailLevel } from "@/agent/tool-calls/tool-call-groups";
import { ToolCallSheetProvider } from "@/agent/tool-calls/tool-call-sheet";
import { useHostRuntimeClient, useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { AfterAMoment } from "@/ui/after-a-moment";
import { Button } from "@/ui/controls/button";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { useToast } from "@/ui/overlays/toast";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { HostAbsenceNotice } from "../hosts/host-absence-notice";
import { EmptyNotice } from "./empty-notice";
import { MessageField } from "./message-field";
import { PermissionQuestions } from "./permission-questions";
import { getStreamGap } from "./stream-gap";
import { StreamItemView, StreamOwnerContext } from "./stream-item-view";
import { TurnEnd } from "./turn-end";
import { useFollowEnd } from "./use-follow-end";
import { useMessageDraft } from "./use-message-draft";
import { useWindow } from "./use-window";

const none: StreamItem[] = [];

/** The lists to draw; what is settled is grouped once, however much streams. */
function useStream(serverId: string, agentId: string) {
  const settled = useSessionStore(({ sessions }) => sessions.get(serverId)?.agentStreamTail.get(agentId) ?? none);
  const live = useSessionStore(({ sessions }) => sessions.get(serverId)?.agentStreamHead.get(agentId) ?? none);
  const isTurnActive = useSessionStore(
    ({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId).isActive,
  );
  const level = useAppSettings().settings.toolCallDetailLevel;
  const { tail, head } = useMemo(() => joinMessageParts({ tail: settled, head: live }), [settled, live]);
  const preparedHistory = useMemo(() => prepareToolCallHistory(level, tail), [level, tail]);
  return { isTurnActive, ...projectToolCallDetailLevel({ level, tail, head, preparedHistory, isTurnActive }) };
}

function NothingSaid({ serverId, agentId }: { serverId: string; agentId: string }) {
  const { t } = useTranslation();
  const isComplete = useSessionStore(({ sessions }) =>
    sessions.get(serverId)?.agentAuthoritativeHistoryApplied.get(agentId),
  );
  const connectionStatus = useHostRuntimeConnectionStatus(serverId);
  if (isComplete) return <EmptyNotice title={t("agentStream.empty")} />;
  return (
    <AfterAMoment>
      <EmptyNotice
        title={connectionStatus === "online" ? t("common.states.loading") : t("agentPanel.states.reconnecting")}
        description={connectionStatus === "online" ? undefined : t("agentPanel.unavailable.showAgainWhenReachable")}
      />
    </AfterAMoment>
  );
}

/** What was said between the person and an agent, live, and what the person says next. */
export function Conversation({ serverId, agentId }: { serverId: string; agentId: string }) {
  const { tail, head, groupsByHostId, isTurnActive } = useStream(serverId, agentId);
  const client = useHostRuntimeClient(serverId);
  const toast = useToast();
  const cwd = useSessionStore(({ sessions }) => sessions.get(serverId)?.agents.get(agentId)?.cwd ?? "");
  const { autoExpandReasoning } = useAppSettings().settings;
  const owner = useMemo(
    () => ({ serverId, agentId, cwd, client, autoExpandReasoning }),
    [serverId, agentId, cwd, client, autoExpandReasoning],
  );
  const { t } = useTranslation();
  const { list, scrollToEnd, keepPlace } = useFollowEnd();
  const draft = useMessageDraft({ serverId, agentId });
  const items = [...tail, ...head];
  const { start, hasEarlier, isLoading, showEarlier } = useWindow(serverId, agentId, items);
  return (
    <StreamOwnerContext value={owner}>
      <AssistantFileLinkResolverProvider
        client={client}
        serverId={serverId}
        workspaceRoot={cwd.trim()}
        toast={toast}
        onOpenWorkspaceFile={() => toast.show("Files can't be opened here yet")}
      >
        <ToolCallSheetProvider>
          <RewindComposerRestoreProvider textSource={draft} setText={draft.setText} onRewindComplete={scrollToEnd}>
            <ScrollView {...list} testID="conversation" style={styles.scroll} contentContainerStyle={styles.items}>
              {hasEarlier && (
                <Button
                  size="sm"
                  variant="ghost"
                  style={styles.earlier}
                  loading={isLoading}
                  onPress={() => {
                    keepPlace();
                    showEarlier().catch(() => toast.error(t("loadOlderHistory.failed")));
                  }}
                >
                  Show earlier messages
                </Button>
              )}
              <MessageOuterSpacingProvider disableOuterSpacing>
                {/* One list, so that a message that is settled stays the same on screen. */}
                {items.slice(start).map((item, index) => (
                  <StreamItemView
                    key={item.id}
                    item={item}
                    phase={isTurnActive && start + index >= tail.length ? "streaming" : "complete"}
                    group={groupsByHostId.get(item.id)}
                    gap={getStreamGap(item, items[start + index - 1])}
                  />
                ))}
              </MessageOuterSpacingProvider>
              {items.length > 0 ? (
                <TurnEnd serverId={serverId} agentId={agentId} items={items} />
              ) : (
                <NothingSaid serverId={serverId} agentId={agentId} />
              )}
            </ScrollView>
          </RewindComposerRestoreProvider>
        </ToolCallSheetProvider>
      </AssistantFileLinkResolverProvider>
      <View style={styles.below}>
        <View style={styles.dock}>
          <HostAbsenceNotice serverId={serverId} hint={t("hostAbsence.draftStays")} />
          <PermissionQuestions serverId={serverId} agentId={agentId} />
          <MessageField serverId={serverId} agentId={agentId} draft={draft} onSend={scrollToEnd} />
        </View>
      </View>
    </StreamOwnerContext>
  );
}

/** Where scroll bars take room, the messages still stand right above the field. */
const gutter = { scrollbarGutter: "stable both-edges" } as const;

const styles = StyleSheet.create(({ spacing }, { insets }) => {
  const column = { width: "100%" as const, maxWidth: MAX_CONTENT_WIDTH, alignSelf: "center" as const };
  return {
    scroll: { flex: 1, _web: gutter },
    items: { ...column, flexGrow: 1, paddingHorizontal: spacing[4], paddingTop: spacing[6], paddingBottom: spacing[4] },
    earlier: { alignSelf: "center", marginBottom: spacing[4] },
    // However much the agent asks, some of the conversation stays in sight.
    below: { maxHeight: "75%", _web: { ...gutter, overflow: "hidden" } },
    dock: {
      ...column,
      flexShrink: 1,
      gap: spacing[3],
      paddingTop: spacing[2],
      paddingHorizontal: spacing[4],
      paddingBottom: Math.max(insets.bottom, insets.ime + spacing[4]),
    },
  };
});
