import { memo } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { StreamItem } from "@/session/timeline/stream-item";

function describe(item: StreamItem): { from: string; text: string } {
  switch (item.kind) {
    case "user_message":
      return { from: "You", text: item.text };
    case "assistant_message":
      return { from: "Agent", text: item.text };
    case "thought":
      return { from: "Thinking", text: item.text };
    case "tool_call":
      return { from: item.payload.data.name, text: item.payload.data.status };
    case "todo_list":
      return { from: "Tasks", text: item.items.map(({ text }) => text).join("\n") };
    case "notification":
      return { from: "Notice", text: item.message };
    case "compaction":
      return { from: "Compaction", text: item.status };
    case "plugin":
      return { from: item.pluginId, text: item.itemKind };
  }
}

export const StreamItemView = memo(function StreamItemView({ item }: { item: StreamItem }) {
  const { from, text } = describe(item);
  return (
    <Text style={styles.text}>
      <Text style={styles.from}>{from} </Text>
      {text}
    </Text>
  );
});

const styles = StyleSheet.create(({ colors, fontSize }) => ({
  text: { color: colors.foreground, fontSize: fontSize.base, lineHeight: 20 },
  from: { color: colors.foregroundMuted, fontSize: fontSize.sm },
}));
