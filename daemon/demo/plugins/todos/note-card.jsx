import { Icon } from "@ravaviva/plugin/client/react-native";
import { StyleSheet, Text, View } from "react-native";
import { Note } from "./notes.jsx";
import { describePlace } from "./shared.js";

export function NoteCard({ item, theme }) {
  const { colors } = theme;
  const { notes } = item.data;
  return (
    <View style={[styles.card, { borderColor: colors.border, backgroundColor: colors.surface1 }]}>
      <View style={styles.row}>
        <Icon name="list-todo" size={16} color={colors.accent} />
        <Text style={[styles.title, { color: colors.foreground }]}>
          {notes.length === 0 ? "Nothing is left for later" : "Left for later"}
        </Text>
      </View>
      {notes.map((note) => (
        <Note key={describePlace(note)} note={note} colors={colors} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 10, padding: 12, gap: 4 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  title: { fontSize: 14, fontWeight: "600" },
});
