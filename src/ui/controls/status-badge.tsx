/*
 * Draws a small pill with a label and, if given, something in front of it. The variant tints the
 * pill and colours the label through two sheets with the same keys.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface StatusBadgeProps {
  label: string;
  variant?: "muted" | "success" | "warning" | "error";
  leading?: ReactNode;
}

export function StatusBadge({ label, variant = "muted", leading }: StatusBadgeProps) {
  // "muted" is the base look and has no entry in either sheet, so it is skipped before the lookup.
  // Any other variant needs an entry in both.
  return (
    <View style={[styles.pill, variant !== "muted" && styles[variant]]}>
      {leading}
      <Text style={[styles.label, variant !== "muted" && labelStyles[variant]]}>{label}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth, text }) => ({
  pill: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1.5],
    borderRadius: borderRadius.full,
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    backgroundColor: colors.surface3,
    paddingHorizontal: spacing[2],
    paddingVertical: 3,
  },
  success: { backgroundColor: colors.statusSuccessTint, borderColor: "transparent" },
  warning: { backgroundColor: colors.statusWarningTint, borderColor: "transparent" },
  error: { backgroundColor: colors.statusDangerTint, borderColor: "transparent" },
  label: { ...text.caption, color: colors.foregroundMuted },
}));

/**
 * Kept apart from the pill's sheet because the same variant names there hold background and
 * border.
 */
const labelStyles = StyleSheet.create(({ colors }) => ({
  success: { color: colors.statusSuccess },
  warning: { color: colors.statusWarning },
  error: { color: colors.statusDanger },
}));
