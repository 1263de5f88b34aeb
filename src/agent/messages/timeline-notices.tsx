/*
 * Draws the small entries of an agent's conversation: what it said aloud, notifications, the mark
 * of a compaction and changes of its task list. The components are memoized and get their data as
 * props; the task list card alone keeps something between renders, namely whether it is unfolded.
 * Spoken text and notifications ask `useDisableOuterSpacing` about their bottom margin, while the
 * card hands the prop on to `ExpandableBadge`. One themed style sheet serves them all.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { CompactionItem, NotificationItem, TaskActivity, TodoListItem } from "@/session/timeline/stream-item";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Check, CircleDot, CircleX, Info, MicVocal, Plus, Scissors, SquareCheck, TriangleAlert } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { useDisableOuterSpacing } from "../outer-spacing";
import { useRememberedOpen } from "../row-memory";
import { getCompactionMarkerLabel } from "../tool-calls/compaction-marker-label";
import { ExpandableBadge } from "../tool-calls/expandable-badge";
import { TaskListRow } from "../tool-calls/task-list-row";
import { STREAM_METADATA_FONT_SIZE } from "./stream-metadata";

interface SpeakMessageProps {
  message: string;
  disableOuterSpacing?: boolean;
}

/** What the agent said aloud. */
export const SpeakMessage = memo(function SpeakMessage({ message, disableOuterSpacing }: SpeakMessageProps) {
  const { t } = useTranslation();
  // Only the margin below depends on this; the padding inside the entry stays either way.
  const hasSpacing = !useDisableOuterSpacing(disableOuterSpacing);
  return (
    <View testID="speak-message" style={[styles.speak, hasSpacing && styles.speakSpacing]}>
      <View style={styles.speakHeader}>
        <ThemedIcon icon={MicVocal} size={ICON_SIZE.xs} color={foregroundMuted} />
        <Text style={styles.speakLabel}>{t("message.speak.header")}</Text>
      </View>
      <Text style={styles.speakText}>{message}</Text>
    </View>
  );
});

interface NotificationProps {
  level: NotificationItem["level"];
  message: string;
  disableOuterSpacing?: boolean;
}

/**
 * `satisfies` makes a level without an entry a type error and still keeps the exact type of each
 * one. The colours are functions of the theme, so `ThemedIcon` gets them uncalled.
 */
const levels = {
  info: { icon: Info, color: (colors) => colors.palette.blue[300] },
  warning: { icon: TriangleAlert, color: (colors) => colors.palette.amber[500] },
  error: { icon: CircleX, color: (colors) => colors.statusDanger },
} satisfies Record<NotificationItem["level"], { icon: typeof Info; color: IconColor }>;

export const Notification = memo(function Notification({ level, message, disableOuterSpacing }: NotificationProps) {
  const hasSpacing = !useDisableOuterSpacing(disableOuterSpacing);
  // The level is also the name of a style: "error" takes the tint of `styles.error` along with the
  // icon of `levels.error`.
  return (
    <View style={[styles.notice, styles[level], hasSpacing && styles.noticeSpacing]}>
      <View style={styles.noticeIcon}>
        <ThemedIcon {...levels[level]} size={ICON_SIZE.md} />
      </View>
      <Text selectable style={styles.noticeText}>
        {message}
      </Text>
    </View>
  );
});

/**
 * Taken from the stream item itself, so that the types of the marker follow those of the item.
 */
type CompactionMarkerProps = Pick<CompactionItem, "status" | "trigger" | "preTokens">;

/** The line where the agent's context was compacted. */
export const CompactionMarker = memo(function CompactionMarker(props: CompactionMarkerProps) {
  useTranslation(); // draws the label anew in another language
  // The spinner and the scissors are given a finished colour here, not a function of the theme. It
  // is renamed because `foregroundMuted` is already the imported function.
  const { foregroundMuted: color } = useUnistyles().theme.colors;
  // The spinner shows for "loading" alone; with any other status the scissors stand there. The
  // label is worked out from all the props together.
  return (
    <View style={styles.marker}>
      <View style={styles.rule} />
      <View style={styles.markerLabel}>
        {props.status === "loading" ? (
          <LoadingSpinner size={ICON_SIZE.xs} color={color} />
        ) : (
          <Scissors size={ICON_SIZE.xs} color={color} />
        )}
        <Text style={styles.markerText}>{getCompactionMarkerLabel(props)}</Text>
      </View>
      <View style={styles.rule} />
    </View>
  );
});

/**
 * The last icon is the fallback: "created" gets it, and so would a type that is not named here.
 */
export function taskActivityIcon({ type }: TaskActivity) {
  if (type === "added") return Plus;
  if (type === "started") return CircleDot;
  return type === "completed" ? Check : SquareCheck;
}

interface TodoListCardProps {
  /**
   * The whole list, drawn only in the unfolded part. The header is made from `activity` alone, so
   * an empty list still has one, and a line saying so below it.
   */
  items: TodoListItem["items"];
  activity: TaskActivity;
  disableOuterSpacing?: boolean;
}

/** A change of the agent's task list, which unfolds to the list as it was then. */
export const TodoListCard = memo(function TodoListCard({ items, activity, disableOuterSpacing }: TodoListCardProps) {
  const { t } = useTranslation();
  const [isExpanded, setExpanded] = useRememberedOpen(false);
  // A created list has a `count` and the other changes name one `task`, so this decides which of
  // the two may be read; TypeScript narrows `activity` by it. A completed task "Look" gives the
  // label for "completed" with "Look" beside it, while a new list puts its count into the label
  // and has nothing beside it.
  const isCreated = activity.type === "created";
  return (
    <ExpandableBadge
      label={
        isCreated
          ? t("message.todo.activity.created", { count: activity.count })
          : t(`message.todo.activity.${activity.type}`)
      }
      secondaryLabel={isCreated ? undefined : activity.task}
      icon={taskActivityIcon(activity)}
      isExpanded={isExpanded}
      onToggle={() => setExpanded(!isExpanded)}
      renderDetails={() => (
        <View style={styles.tasks}>
          {items.length === 0 && <Text style={styles.empty}>{t("message.todo.empty")}</Text>}
          {items.map((task, index) => (
            // An agent can list the same task twice.
            <TaskListRow key={index} task={task} />
          ))}
        </View>
      )}
      disableOuterSpacing={disableOuterSpacing}
    />
  );
});

/**
 * `info`, `warning` and `error` are looked up by the level of a notification and must keep those
 * names. The two `rule` lines of the marker share the width its label leaves, which holds the
 * label in the middle. In `noticeText`, `minWidth: 0` lets a long text shrink and wrap beside the
 * icon instead of pushing past the edge.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  speak: { paddingVertical: spacing[3] },
  speakSpacing: { marginBottom: spacing[4] },
  speakHeader: { flexDirection: "row", alignItems: "center", gap: spacing[2], marginBottom: spacing[2] },
  speakLabel: { color: colors.foregroundMuted, ...text.body },
  speakText: {
    color: colors.foreground,
    ...text.content,
  },
  notice: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: spacing[2],
    paddingHorizontal: spacing[3],
    paddingVertical: 10,
    borderRadius: borderRadius.md,
    overflow: "hidden",
  },
  noticeSpacing: { marginBottom: spacing[1] },
  info: { backgroundColor: colors.infoTint },
  warning: { backgroundColor: colors.statusWarningTint },
  error: { backgroundColor: colors.statusDangerTint },
  noticeIcon: { height: 20, justifyContent: "center" },
  noticeText: { flex: 1, minWidth: 0, color: colors.foreground, ...text.body },
  marker: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[3],
  },
  rule: { flex: 1, height: 1, backgroundColor: colors.border },
  markerLabel: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  markerText: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE },
  tasks: { padding: spacing[2], gap: spacing[1] },
  empty: { color: colors.foregroundMuted, ...text.body },
}));
