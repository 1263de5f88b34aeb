import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useSessionStore } from "@/session/use-session-store";
import { useCompactTimeAgo } from "@/ui/relative-time/use-compact-time-ago";
import { findAgent } from "@/session/session-selectors";

const LONGEST_TITLE = 80;

export function formatAgentTooltipTitle(title: string): string {
  return title.length <= LONGEST_TITLE ? title : `${title.slice(0, LONGEST_TITLE - 1).trimEnd()}…`;
}

/** "5m" becomes "5m ago"; the day itself needs no word. */
function formatAgentTooltipActivity(age: string): string {
  if (age === "now") return "just now";
  return /^\d/.test(age) ? `${age} ago` : age;
}

/** An agent's whole title, the beginning of its id, and when it last did something. */
export function AgentTabTooltipBody({
  serverId,
  agentId,
  title,
}: {
  serverId: string;
  agentId: string;
  title: string;
}) {
  const lastActivityAt = useSessionStore(
    ({ agentLastActivity, sessions }) =>
      agentLastActivity.get(agentId) ?? findAgent(sessions.get(serverId), agentId)?.lastActivityAt,
  );
  const activity = formatAgentTooltipActivity(useCompactTimeAgo(lastActivityAt));
  return (
    <View style={styles.body}>
      <Text style={styles.title} numberOfLines={1}>
        {title}
      </Text>
      <Text style={styles.details}>{[agentId.slice(0, 7), activity].filter(Boolean).join(" · ")}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  body: { maxWidth: 420 },
  title: { color: colors.foreground, ...text.caption },
  details: { color: colors.foregroundMuted, ...text.caption },
}));
