import { Text } from "react-native";
import { useNotes } from "./use-notes.js";

/** Stands where a button has its icon. */
export function NoteCount({ workspaceId, size, color }) {
  const { data: notes } = useNotes(workspaceId);
  const count = notes?.length ?? 0;
  return (
    <Text style={{ width: size, color, fontSize: count > 9 ? 11 : 13, fontWeight: "600", textAlign: "center" }}>
      {notes ? Math.min(count, 99) : "…"}
    </Text>
  );
}
