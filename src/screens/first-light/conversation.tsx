import { ScrollView, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { MessageField } from "./message-field";
import { PermissionQuestions } from "./permission-questions";
import { StreamItemView } from "./stream-item-view";
import { useFollowEnd } from "./use-follow-end";

const none: StreamItem[] = [];

/** What was said between the person and an agent, live, and what the person says next. */
export function Conversation({ serverId, agentId }: { serverId: string; agentId: string }) {
  const tail = useSessionStore(({ sessions }) => sessions[serverId]?.agentStreamTail.get(agentId) ?? none);
  const head = useSessionStore(({ sessions }) => sessions[serverId]?.agentStreamHead.get(agentId) ?? none);
  const scroll = useFollowEnd();
  return (
    <>
      <ScrollView {...scroll} style={styles.scroll} contentContainerStyle={styles.items}>
        <Items items={tail} />
        <Items items={head} />
      </ScrollView>
      <View style={styles.dock}>
        <PermissionQuestions serverId={serverId} agentId={agentId} />
        <MessageField serverId={serverId} agentId={agentId} />
      </View>
    </>
  );
}

/** Apart for what is settled and what streams, so that a streamed word draws only the latter. */
function Items({ items }: { items: StreamItem[] }) {
  return items.map((item) => <StreamItemView key={item.id} item={item} />);
}

const styles = StyleSheet.create(({ spacing }) => ({
  scroll: { flex: 1 },
  items: {
    gap: spacing[3],
    width: "100%",
    maxWidth: MAX_CONTENT_WIDTH,
    alignSelf: "center",
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[6],
  },
  dock: {
    gap: spacing[3],
    width: "100%",
    maxWidth: MAX_CONTENT_WIDTH,
    alignSelf: "center",
    paddingHorizontal: spacing[4],
    paddingBottom: spacing[4],
  },
}));
