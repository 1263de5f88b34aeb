import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { FileEditorViewProps } from "./file-editor-view-props";

/** Phones show files, and leave editing to the page and the desktop window. */
export function FileEditorView(_props: FileEditorViewProps) {
  return (
    <View style={styles.note}>
      <Text style={styles.text}>Source editing is available on web and desktop.</Text>
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  note: { flex: 1, alignItems: "center", justifyContent: "center", padding: theme.spacing[4] },
  text: { ...theme.text.body, color: theme.colors.foregroundMuted, textAlign: "center" },
}));
