import { Icon } from "@ravaviva/plugin/client/react-native";
import { useState } from "react";
import { Pressable, StyleSheet, Text, View } from "react-native";
import { z } from "zod";

export const taskSchema = z.object({
  tasks: z.array(
    z.object({
      text: z.string(),
      completed: z.boolean(),
      status: z.string().optional(),
      activeForm: z.string().optional(),
    }),
  ),
});

/** How far an agent has come with its tasks, and what it is at. Pressed, it lists them all. */
export function TaskCard({ item, theme }) {
  const { colors } = theme;
  const [isOpen, setOpen] = useState(false);
  const { tasks } = item.data;
  const done = tasks.filter(({ completed }) => completed).length;
  const current = tasks.find(({ status }) => status === "in_progress") ?? tasks.find(({ completed }) => !completed);
  const progress = `${(done / Math.max(1, tasks.length)) * 100}%`;
  return (
    <View style={[styles.card, { borderColor: colors.border, backgroundColor: colors.surface1 }]}>
      <Pressable role="button" aria-expanded={isOpen} style={styles.row} onPress={() => setOpen(!isOpen)}>
        <Icon name="list-checks" size={16} color={colors.accent} />
        <Text numberOfLines={1} style={[styles.current, { color: colors.foreground }]}>
          {current ? (current.activeForm ?? current.text) : "All done"}
        </Text>
        <Text style={[styles.count, { color: colors.foregroundMuted }]}>
          {done} of {tasks.length}
        </Text>
        <Icon name={isOpen ? "chevron-up" : "chevron-down"} size={14} color={colors.foregroundMuted} />
      </Pressable>
      <View style={[styles.track, { backgroundColor: colors.surface2 }]}>
        <View style={[styles.track, { backgroundColor: colors.accent, width: progress }]} />
      </View>
      {isOpen && tasks.map((task, index) => <Task key={index} task={task} colors={colors} />)}
    </View>
  );
}

function Task({ task: { text, completed }, colors }) {
  return (
    <View style={styles.row}>
      <Icon
        name={completed ? "check" : "circle"}
        size={14}
        color={completed ? colors.statusSuccess : colors.foregroundMuted}
      />
      <Text style={[styles.task, { color: completed ? colors.foregroundMuted : colors.foreground }]}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 10, paddingVertical: 10, paddingHorizontal: 12, gap: 8 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  current: { flex: 1, fontSize: 14, fontWeight: "500" },
  count: { fontSize: 13 },
  track: { height: 3, borderRadius: 2 },
  task: { flexShrink: 1, fontSize: 14, lineHeight: 20 },
});
