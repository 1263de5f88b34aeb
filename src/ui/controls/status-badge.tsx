import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface StatusBadgeProps {
  label: string;
  variant?: "muted" | "success" | "warning" | "error";
  leading?: ReactNode;
}

export function StatusBadge({ label, variant = "muted", leading }: StatusBadgeProps) {
  return (
    <View style={[styles.pill, variant !== "muted" && styles[variant]]}>
      {leading}
      <Text style={[styles.label, variant !== "muted" && labelStyles[variant]]}>{label}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth, fontSize, fontWeight }) => {
  const tinted = (backgroundColor: string) => ({ backgroundColor, borderColor: "transparent" });
  return {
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
    success: tinted(colors.statusSuccessTint),
    warning: tinted(colors.statusWarningTint),
    error: tinted(colors.statusDangerTint),
    label: { fontSize: fontSize.sm, fontWeight: fontWeight.normal, color: colors.foregroundMuted },
  };
});

const labelStyles = StyleSheet.create(({ colors }) => ({
  success: { color: colors.statusSuccess },
  warning: { color: colors.statusWarning },
  error: { color: colors.statusDanger },
}));
