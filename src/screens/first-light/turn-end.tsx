import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantTurnFooter, LiveElapsed } from "@/agent/messages/assistant-turn-footer";
import { STREAM_METADATA_FONT_SIZE } from "@/agent/messages/stream-metadata";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { useRetainedPanelActive } from "@/ui/retained-panel";

interface Props {
  serverId: string;
  agentId: string;
  /** What is settled. */
  tail: readonly StreamItem[];
}

/** Stands below the conversation: how long the agent has been at it, and afterwards what can be done with its answer. */
export function TurnEnd({ serverId, agentId, tail }: Props) {
  const isActive = useSessionStore(({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId).isActive);
  const startedAt = useSessionStore(
    ({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId).startedAt,
  );
  const isSeen = useRetainedPanelActive();
  if (isActive)
    return (
      <View style={styles.row}>
        <ActivityIndicator aria-hidden size={12} uniProps={({ colors }) => ({ color: colors.foregroundMuted })} />
        {startedAt && (
          <LiveElapsed startedAt={startedAt} active={isSeen} style={styles.elapsed} testID="turn-working-elapsed" />
        )}
      </View>
    );
  const promptIndex = tail.findLastIndex(({ kind }) => kind === "user_message");
  const answer = tail.slice(promptIndex + 1).filter((item) => item.kind === "assistant_message");
  const completedAt = tail.at(-1)?.timestamp;
  if (answer.length === 0 || !completedAt) return null;
  const startOfTurn = tail[promptIndex]?.timestamp;
  return (
    <View style={styles.row}>
      <AssistantTurnFooter
        getContent={() => answer.map(({ text }) => text).join("\n\n")}
        completedAt={completedAt}
        durationMs={startOfTurn && completedAt.getTime() - startOfTurn.getTime()}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 24, marginTop: spacing[2] },
  elapsed: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE, fontVariant: ["tabular-nums"] },
}));
