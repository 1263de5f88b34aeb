/*
 * Draws the logo and the name in one row, with optional children pushed to the far end by an
 * automatic left margin.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { RuvakLogo } from "@/ui/ruvak-logo";

/** With what stands at the far end of its line. */
export function Brand({ children }: { children?: ReactNode }) {
  return (
    <View style={styles.brand}>
      <RuvakLogo size={20} />
      <Text role="heading" style={styles.name}>
        Ruvak
      </Text>
      {children && <View style={styles.end}>{children}</View>}
    </View>
  );
}

/**
 * The minimum height keeps the row as tall without children as with children of up to 44.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  brand: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 44, paddingHorizontal: spacing[3] },
  end: { marginLeft: "auto" },
  name: { color: colors.foreground, ...text.bodyStrong },
}));
