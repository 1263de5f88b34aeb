import { useRuvak } from "@ravaviva/plugin/client";
import { ScrollView, useToast } from "@ravaviva/plugin/client/react-native";
import { Pressable, StyleSheet, Text, View } from "react-native";
import { describePlace } from "./shared.js";
import { describeTask, useNotes } from "./use-notes.js";

export function NotesPanel({ workspaceId, theme }) {
  return (
    <ScrollView contentContainerStyle={styles.panel}>
      <NoteList workspaceId={workspaceId} theme={theme} />
    </ScrollView>
  );
}

export function NotesPopover({ workspaceId, theme }) {
  return <NoteList workspaceId={workspaceId} theme={theme} />;
}

/** Hands the agent the note that is pressed. */
export function ChooseNote({ workspaceId, agentId, theme, close }) {
  const ruvak = useRuvak();
  const toast = useToast();
  async function handOver(note) {
    close();
    try {
      await ruvak.agents.ref(agentId).send(describeTask(note));
    } catch (error) {
      toast.error(error.message);
    }
  }
  return <NoteList workspaceId={workspaceId} theme={theme} onPress={handOver} />;
}

function NoteList({ workspaceId, theme, onPress }) {
  const { colors } = theme;
  const { data: notes, error } = useNotes(workspaceId);
  if (error) return <Text style={{ color: colors.statusDanger }}>{error.message}</Text>;
  if (!notes) return <Text style={{ color: colors.foregroundMuted }}>Looking…</Text>;
  if (notes.length === 0) return <Text style={{ color: colors.foregroundMuted }}>Nothing is left for later.</Text>;
  return notes.map((note) => (
    <Note key={describePlace(note)} note={note} colors={colors} onPress={onPress && (() => onPress(note))} />
  ));
}

export function Note({ note, colors, onPress }) {
  const words = (
    <>
      <Text style={[styles.text, { color: colors.foreground }]}>{note.text}</Text>
      <Text style={[styles.place, { color: colors.foregroundMuted }]}>{describePlace(note)}</Text>
    </>
  );
  if (!onPress) return <View style={styles.note}>{words}</View>;
  return (
    <Pressable role="button" style={styles.note} onPress={onPress}>
      {words}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  panel: { padding: 12, gap: 8 },
  note: { gap: 2, paddingVertical: 6 },
  text: { fontSize: 14, lineHeight: 20 },
  place: { fontSize: 12 },
});
