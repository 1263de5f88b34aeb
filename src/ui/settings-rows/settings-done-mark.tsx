/*
 * Draws a rounded, muted label with a check mark before its text. It takes no press and keeps no
 * state, so the caller decides when it replaces the button.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Check } from "../icons";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

/** In the place of a button whose work is done. */
export function SettingsDoneMark({ children }: { children: string }) {
  // The children go straight into one Text, which is why they are typed as a string.
  return (
    <View style={styles.mark}>
      <ThemedIcon icon={Check} size={14} color={foregroundMuted} />
      <Text style={styles.text}>{children}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  mark: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    paddingVertical: spacing[1],
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface2,
  },
  text: { color: colors.foregroundMuted, ...text.caption },
}));
