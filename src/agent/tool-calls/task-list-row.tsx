import { memo } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { TodoEntry } from "@/protocol/timeline-items";
import { Circle, CircleCheck, CircleDot } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";

const extraMuted: IconColor = (colors) => colors.foregroundExtraMuted;
const looks = {
  completed: { icon: CircleCheck, color: extraMuted },
  in_progress: { icon: CircleDot, color: (colors) => colors.statusDotRunning },
  pending: { icon: Circle, color: extraMuted },
} satisfies Record<string, { icon: typeof Circle; color: IconColor }>;

/** One task of an agent's list. */
export const TaskListRow = memo(function TaskListRow({ task }: { task: TodoEntry }) {
  const status = task.completed ? "completed" : (task.status ?? "pending");
  const text = (status === "in_progress" && task.activeForm) || task.text;
  return (
    <View accessible accessibilityLabel={text} style={styles.row}>
      <ThemedIcon {...looks[status]} size={ICON_SIZE.md} />
      <Text numberOfLines={1} style={[styles.text, styles[status]]}>
        {text}
      </Text>
    </View>
  );
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  text: { flexGrow: 1, flexShrink: 1, minWidth: 0, ...text.body },
  pending: { color: colors.foregroundMuted },
  in_progress: { color: colors.foreground },
  completed: { color: colors.foregroundExtraMuted, textDecorationLine: "line-through" },
}));
