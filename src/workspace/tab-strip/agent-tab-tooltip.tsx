import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { describeCompactTimeAgo, type CompactTimeAgo } from "@/base/compact-time-ago";
import { i18n } from "@/i18n/i18n";
import { formatTimeAgo } from "@/i18n/time-ago";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { useCompactTimeAgo } from "@/ui/relative-time/use-compact-time-ago";

const LONGEST_TITLE = 80;

export function formatAgentTooltipTitle(title: string): string {
  if (title.length <= LONGEST_TITLE) return title;
  const start = title.slice(0, LONGEST_TITLE - 1);
  // Half of an emoji would show as a sign for what can't be read.
  return `${start.replace(/[\ud800-\udbff]$/, "").trimEnd()}…`;
}

/** "just now" for a minute, then "5m ago", and after a week the day itself. */
export function formatAgentTooltipActivity(date: Date, now = Date.now()): CompactTimeAgo {
  const { t } = i18n;
  const isNow = now - date.getTime() < 60_000;
  return {
    label: isNow ? t("common.time.justNow") : formatTimeAgo(date, t, new Date(now)),
    resolution: describeCompactTimeAgo(date, now).resolution,
  };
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
  const activity = useCompactTimeAgo(lastActivityAt, formatAgentTooltipActivity);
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
