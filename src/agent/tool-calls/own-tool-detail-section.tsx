import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { RuvakToolDetailSection } from "./own-tool-detail-sections";

export function RuvakDetailSection({ section }: { section: RuvakToolDetailSection }) {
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

const styles = StyleSheet.create(({ colors, fontSize, fontWeight, spacing }) => {
  const lineHeight = Math.round(fontSize.base * 1.5);
  const wrapping = { _web: { overflowWrap: "anywhere", whiteSpace: "pre-wrap" } } as const;
  return {
    section: { paddingHorizontal: spacing[3], paddingVertical: spacing[3], gap: spacing[2] },
    title: { fontSize: fontSize.base, fontWeight: fontWeight.medium, color: colors.foreground },
    prose: {
      fontSize: fontSize.content,
      lineHeight: Math.round(fontSize.content * 1.5),
      color: colors.foreground,
      ...wrapping,
    },
    field: { flexDirection: "row", alignItems: "flex-start", gap: spacing[4] },
    label: { width: 120, fontSize: fontSize.sm, lineHeight, color: colors.foregroundMuted },
    value: { flex: 1, minWidth: 0, fontSize: fontSize.base, lineHeight, color: colors.foreground, ...wrapping },
  };
});
