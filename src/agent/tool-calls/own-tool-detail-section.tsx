/*
 * Draws one titled section of a tool call's details, either as a single prose text or as rows of
 * label and value, depending on its kind.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { RuvakToolDetailSection } from "./own-tool-detail-sections";

export function RuvakDetailSection({ section }: { section: RuvakToolDetailSection }) {
  // Labels can't be selected, so that copying over several rows picks up the values alone.
  return (
    <View style={styles.section}>
      <Text style={styles.title}>{section.title}</Text>
      {section.kind === "prose" ? (
        <Text selectable style={styles.prose}>
          {section.text}
        </Text>
      ) : (
        section.fields.map(({ label, value }, index) => (
          <View key={index} style={styles.field}>
            <Text selectable={false} style={styles.label}>
              {label}
            </Text>
            <Text selectable style={styles.value}>
              {value}
            </Text>
          </View>
        ))
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, spacing, text }) => {
  // Label and value have different text styles; one shared line height keeps their first lines
  // level. A base size of 15 gives 22.5, rounded to 23.
  const lineHeight = Math.round(fontSize.base * 1.5);
  // On the web, pre-wrap keeps the line breaks and indents that a value brings along, and a long
  // path without blanks may break anywhere instead of running out of its column.
  const wrapping = { _web: { overflowWrap: "anywhere", whiteSpace: "pre-wrap" } } as const;
  return {
    section: { paddingHorizontal: spacing[3], paddingVertical: spacing[3], gap: spacing[2] },
    title: { ...text.bodyStrong, color: colors.foreground },
    prose: {
      ...text.content,
      color: colors.foreground,
      ...wrapping,
    },
    field: { flexDirection: "row", alignItems: "flex-start", gap: spacing[4] },
    label: { width: 120, ...text.caption, lineHeight, color: colors.foregroundMuted },
    value: { flex: 1, minWidth: 0, ...text.body, lineHeight, color: colors.foreground, ...wrapping },
  };
});
