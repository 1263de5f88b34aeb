/*
 * Draws what stands above a section's results: a line, a title or both, in exactly the height it
 * is given. `headHeight` reckons with 17 for the line, 32 for the title and 49 for both.
 */
import { memo } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface Props {
  title: string | undefined;
  divider: boolean;
  height: number;
}

/** The head of a section. */
export const SectionRow = memo(function SectionRow({ title, divider, height }: Props) {
  return (
    <View style={{ height }}>
      {divider && <View style={styles.divider} />}
      {title && (
        <View style={styles.place}>
          <Text role="heading" numberOfLines={1} style={styles.title}>
            {title}
          </Text>
        </View>
      )}
    </View>
  );
});

/**
 * `place` fills what the line leaves over, and centres the title in that.
 */
const styles = StyleSheet.create(({ borderWidth, colors, spacing, text }) => ({
  divider: { height: borderWidth[1], marginVertical: spacing[2], backgroundColor: colors.border },
  place: { flex: 1, justifyContent: "center", paddingHorizontal: spacing[4] },
  title: { color: colors.foregroundMuted, ...text.caption },
}));
