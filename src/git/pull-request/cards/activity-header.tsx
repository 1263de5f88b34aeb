/*
 * Draws the line above an activity: avatar, author, verb and age, with room for extras at the end.
 * The pressable and the plain header share one inner row and differ in what surrounds it. Both
 * work out the age themselves and hand it down as text, because the pressable one also needs it
 * for its spoken label. Reviews that approve or refuse get a coloured icon and verb, while
 * everything else stays muted.
 */
import type { ReactNode } from "react";
import { Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CircleCheck, CircleX } from "@/ui/icons";
import { useCompactTimeAgo } from "@/ui/relative-time/use-compact-time-ago";
import { ThemedIcon } from "@/ui/themed-icon";
import { RowWithActions } from "@/ui/row/row-with-actions";
import { describeAge } from "../age";
import { getActivityVerb } from "../pull-request";
import type { PrPaneActivity } from "../timeline";
import { ActivityAvatar } from "./activity-avatar";

interface HeaderProps {
  activity: PrPaneActivity;
  avatarSize: number;
  /** After the age. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

interface PressableHeaderProps extends HeaderProps {
  onPress: () => void;
  /** Missing where a press leads to the forge. */
  expanded?: boolean;
}

/** Who did what, and how long ago, in a row that can be pressed. */
export function PressableActivityHeader({ activity, avatarSize, children, ...row }: PressableHeaderProps) {
  // Worked out once for both the label and the visible text, so that what is read aloud matches
  // what is seen. The press handler, the expanded state and the style pass through to the row
  // untouched.
  const age = useAge(activity);
  return (
    <RowWithActions
      {...row}
      label={`${activity.author} ${getActivityVerb(activity).toLowerCase()}, ${age}`}
      actions={children}
    >
      <Deed activity={activity} avatarSize={avatarSize} age={age} />
    </RowWithActions>
  );
}

/** The same, only to be read. */
export function ActivityHeader({ activity, avatarSize, children, style }: HeaderProps) {
  return (
    <View style={[styles.row, style]}>
      <Deed activity={activity} avatarSize={avatarSize} age={useAge(activity)} />
      {children}
    </View>
  );
}

function useAge({ createdAt }: PrPaneActivity): string {
  // The function handed over is defined at module level and so stays the same between renders. It
  // returns a resolution next to the label, "minute" for an age in minutes and "day" from one day
  // on.
  return useCompactTimeAgo(new Date(createdAt), describeAge);
}

/** In letters. Names up to this length are never cut. */
const shortName = 6;

/**
 * A name of 6 letters, such as "Miriam", keeps its full width, while one of 9, such as
 * "Charlotte", may shrink. Without this split the minimum width for long names would also pad
 * short ones.
 */
function Deed({ activity, avatarSize, age }: Pick<HeaderProps, "activity" | "avatarSize"> & { age: string }) {
  return (
    <View style={styles.deed}>
      <ActivityAvatar activity={activity} size={avatarSize} />
      <Text numberOfLines={1} style={[styles.author, activity.author.length > shortName && styles.longName]}>
        {activity.author}
      </Text>
      <ActivityVerb activity={activity} />
      <Text style={styles.age}>{age}</Text>
    </View>
  );
}

function ActivityVerb({ activity }: { activity: PrPaneActivity }) {
  const verb = getActivityVerb(activity).toLowerCase();
  // A comment is treated like a review that merely comments, so both leave by the early return,
  // without an icon.
  const state = activity.kind === "review" ? activity.reviewState : "commented";
  if (state === "commented")
    return (
      <Text numberOfLines={1} style={styles.verb}>
        {verb}
      </Text>
    );
  // Past the return above, whatever isn't an approval is drawn as a refusal, in the danger colour.
  const isApproval = state === "approved";
  return (
    <View style={styles.judgement}>
      <ThemedIcon
        icon={isApproval ? CircleCheck : CircleX}
        size={12}
        color={(colors) => (isApproval ? colors.statusSuccess : colors.statusDanger)}
      />
      <Text numberOfLines={1} style={[styles.verb, isApproval ? styles.approved : styles.refused]}>
        {verb}
      </Text>
    </View>
  );
}

/**
 * Shrinking is weighted: a long name at 100,000 against 1 for the verb takes nearly all of the
 * missing width until it reaches 50, and then the verb gives way. The age doesn't shrink, and its
 * automatic margin pushes it to the right edge.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  // Beside the buttons of a folded review there is hardly any room: the age goes then, and never lies under them.
  deed: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[2], overflow: "hidden" },
  author: { flexShrink: 0, color: colors.foreground, ...text.bodyStrong },
  // It gives way before the verb does, but stays recognisable.
  longName: { flexShrink: 100_000, minWidth: 50 },
  judgement: { flexShrink: 1, minWidth: 12, flexDirection: "row", alignItems: "center", gap: spacing[1] },
  verb: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
  approved: { color: colors.statusSuccess },
  refused: { color: colors.statusDanger },
  age: { flexShrink: 0, marginLeft: "auto", color: colors.foregroundMuted, ...text.caption },
}));
