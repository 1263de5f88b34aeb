import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ShortcutDisplayChord } from "./format-shortcut";
import { Shortcut } from "./shortcut";

/** For a tooltip: what a control does, and the keys that do it too. */
export function ShortcutHint({ label, chord }: { label: string; chord: ShortcutDisplayChord | null }) {
  return (
    <View style={styles.hint}>
      <Text style={styles.label}>{label}</Text>
      <Shortcut chord={chord} />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  hint: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  label: { color: colors.popoverForeground, ...text.body },
}));
