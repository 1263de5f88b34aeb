import { useMemo } from "react";
import { ScrollView, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantFileLinkResolverProvider } from "@/agent/messages/links/file-link-resolver";
import { RewindComposerRestoreProvider } from "@/agent/messages/rewind/rewind-composer-restore";
import { prepareToolCallHistory, projectToolCallDetailLevel } from "@/agent/tool-calls/tool-call-groups";
import { ToolCallSheetProvider } from "@/agent/tool-calls/tool-call-sheet";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { useToast } from "@/ui/overlays/toast";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { MessageField } from "./message-field";
import { PermissionQuestions } from "./permission-questions";
import { StreamItemView, StreamOwnerContext } from "./stream-item-view";
import { TurnEnd } from "./turn-end";
import { useFollowEnd } from "./use-follow-end";
import { useMessageDraft } from "./use-message-draft";

const none: StreamItem[] = [];

/** The lists to draw; what is settled is grouped once, however much streams. */
function useStream(serverId: string, agentId: string) {
  const tail = useSessionStore(({ sessions }) => sessions[serverId]?.agentStreamTail.get(agentId) ?? none);
  const head = useSessionStore(({ sessions }) => sessions[serverId]?.agentStreamHead.get(agentId) ?? none);
  const isTurnActive = useSessionStore(
    ({ sessions }) => selectAgentTurnPresentation(sessions[serverId], agentId).isActive,
  );
  const level = useAppSettings().settings.toolCallDetailLevel;
  const preparedHistory = useMemo(() => prepareToolCallHistory(level, tail), [level, tail]);
  return projectToolCallDetailLevel({ level, tail, head, preparedHistory, isTurnActive });
}

/** What was said between the person and an agent, live, and what the person says next. */
export function Conversation({ serverId, agentId }: { serverId: string; agentId: string }) {
  const { tail, head, groupsByHostId } = useStream(serverId, agentId);
  const client = useHostRuntimeClient(serverId);
  const toast = useToast();
  const cwd = useSessionStore(({ sessions }) => sessions[serverId]?.agents.get(agentId)?.cwd ?? "");
  const { autoExpandReasoning } = useAppSettings().settings;
  const owner = useMemo(
    () => ({ serverId, agentId, cwd, client, autoExpandReasoning }),
    [serverId, agentId, cwd, client, autoExpandReasoning],
  );
  const { list, scrollToEnd } = useFollowEnd();
  const draft = useMessageDraft();
  return (
    <StreamOwnerContext value={owner}>
      <AssistantFileLinkResolverProvider client={client} serverId={serverId} workspaceRoot={cwd.trim()} toast={toast}>
        <ToolCallSheetProvider>
          <RewindComposerRestoreProvider textSource={draft} setText={draft.setText} onRewindComplete={scrollToEnd}>
            <ScrollView {...list} style={styles.scroll} contentContainerStyle={styles.items}>
              {/* One list, so that a message that is settled stays the same on screen. */}
              {[...tail, ...head].map((item, index) => (
                <StreamItemView
                  key={item.id}
                  item={item}
                  phase={index < tail.length ? "complete" : "streaming"}
                  group={groupsByHostId.get(item.id)}
                />
              ))}
              <TurnEnd serverId={serverId} agentId={agentId} tail={tail} />
            </ScrollView>
          </RewindComposerRestoreProvider>
        </ToolCallSheetProvider>
      </AssistantFileLinkResolverProvider>
      <View style={styles.dock}>
        <PermissionQuestions serverId={serverId} agentId={agentId} />
        <MessageField serverId={serverId} agentId={agentId} draft={draft} />
      </View>
    </StreamOwnerContext>
  );
}

const styles = StyleSheet.create(({ spacing }) => {
  const column = { width: "100%" as const, maxWidth: MAX_CONTENT_WIDTH, alignSelf: "center" as const };
  return {
    scroll: { flex: 1 },
    items: { ...column, paddingHorizontal: spacing[4], paddingVertical: spacing[6] },
    dock: { ...column, gap: spacing[3], paddingHorizontal: spacing[4], paddingBottom: spacing[4] },
  };
});
