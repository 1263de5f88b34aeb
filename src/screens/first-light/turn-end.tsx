import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantTurnFooter, LiveElapsed } from "@/agent/messages/assistant-turn-footer";
import { STREAM_METADATA_FONT_SIZE } from "@/agent/messages/stream-metadata";
import { continuesResponse } from "@/agent/stream/turn-boundaries";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { useRetainedPanelActive } from "@/ui/retained-panel";

interface Props {
  serverId: string;
  agentId: string;
  /** The whole conversation. */
  items: readonly StreamItem[];
}

/** Stands below the conversation: how long the agent has been at it, and afterwards what can be done with its answer. */
export function TurnEnd({ serverId, agentId, items }: Props) {
  const isActive = useSessionStore(
    ({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId).isActive,
  );
  const startedAt = useSessionStore(
    ({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId).startedAt,
  );
  const isSeen = useRetainedPanelActive();
  // Of an agent whose host is away nobody knows whether it is still at work.
  const isKnown = useHostRuntimeIsConnected(serverId);
  if (isActive)
    return (
      <View style={styles.row}>
        {isKnown && (
          <ActivityIndicator aria-hidden size={12} uniProps={({ colors }) => ({ color: colors.foregroundMuted })} />
        )}
        {isKnown && startedAt && (
          <LiveElapsed startedAt={startedAt} active={isSeen} style={styles.elapsed} testID="turn-working-elapsed" />
        )}
      </View>
    );
  const response = items.slice(items.findLastIndex((item, index) => !continuesResponse(items[index - 1], item)));
  const answer = response.filter((item) => item.kind === "assistant_message");
  if (answer.length === 0) return null;
  const [first] = response;
  // A prompt that came in the middle of the answer stands below what was written after it.
  const completedAt = Math.max(...response.map(({ timestamp }) => timestamp.getTime()));
  return (
    <View style={styles.row}>
      <AssistantTurnFooter
        getContent={() => answer.map(({ text }) => text).join("\n\n")}
        completedAt={new Date(completedAt)}
        durationMs={first?.kind === "user_message" ? completedAt - first.timestamp.getTime() : undefined}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 24, marginTop: spacing[2] },
  elapsed: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE, fontVariant: ["tabular-nums"] },
}));
