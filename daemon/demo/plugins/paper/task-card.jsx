import { Icon } from "@ravaviva/plugin/client/react-native";
import { StyleSheet, Text, View } from "react-native";
import { z } from "zod";

export const taskSchema = z.object({ tasks: z.array(z.object({ text: z.string(), completed: z.boolean() })) });

/** An agent's task list, with how far it has come. */
export function TaskCard({ item, theme }) {
  const { colors } = theme;
  const { tasks } = item.data;
  const done = tasks.filter(({ completed }) => completed).length;
  return (
    <View style={[styles.card, { borderColor: colors.border, backgroundColor: colors.surface1 }]}>
      <View style={styles.row}>
        <Icon name="list-checks" size={16} color={colors.accent} />
        <Text style={[styles.title, { color: colors.foreground }]}>
          {done} of {tasks.length} done
        </Text>
      </View>
      <View style={[styles.track, { backgroundColor: colors.surface2 }]}>
        <View
          style={[styles.track, { backgroundColor: colors.accent, width: `${(done / tasks.length) * 100 || 0}%` }]}
        />
      </View>
      {tasks.map(({ text, completed }, index) => (
        <View key={index} style={styles.row}>
          <Icon
            name={completed ? "check" : "circle"}
            size={14}
            color={completed ? colors.statusSuccess : colors.foregroundMuted}
          />
          <Text style={[styles.task, { color: completed ? colors.foregroundMuted : colors.foreground }]}>{text}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 10, padding: 12, gap: 8 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  title: { fontSize: 14, fontWeight: "600" },
  track: { height: 4, borderRadius: 2 },
  task: { flexShrink: 1, fontSize: 14, lineHeight: 20 },
});
