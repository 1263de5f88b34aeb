import { Icon } from "@ravaviva/plugin/client/react-native";
import { Text, View } from "react-native";
import { useNotes } from "./use-notes.js";

/** Stands where a button has its icon: a slip of paper with the number of notes on it. */
export function NoteCount({ workspaceId, size, color }) {
  const { data: notes } = useNotes(workspaceId);
  if (!notes?.length) return <Icon name="list-todo" size={size} color={color} />;
  return (
    <View style={{ width: size, height: size, borderWidth: 1.5, borderColor: color, borderRadius: size / 5 }}>
      <Text style={{ color, fontSize: 10, lineHeight: size - 3, fontWeight: "600", textAlign: "center" }}>
        {Math.min(notes.length, 99)}
      </Text>
    </View>
  );
}
