import type { ComponentType, ReactNode } from "react";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { ariaState } from "@/ui/controls/aria-state";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { ICON_SIZE } from "@/ui/theme/scales";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";

/** What stands in the place of a message input's buttons while the person speaks. */
export function SpeechOverlay({ tone, children }: { tone: "accent" | "plain"; children: ReactNode }) {
  return <View style={[styles.bar, styles[tone]]}>{children}</View>;
}

type ButtonTone = "dark" | "light" | "strong" | "plain" | "danger";

const colorOf: Record<ButtonTone, IconColor> = {
  dark: (colors) => colors.accentForeground,
  light: (colors) => colors.accentForeground,
  strong: (colors) => colors.accent,
  plain: (colors) => colors.foreground,
  danger: (colors) => colors.palette.white,
};

interface ButtonProps {
  icon: ComponentType<{ size: number; color: string }>;
  label: string;
  tone: ButtonTone;
  disabled?: boolean;
  busy?: boolean;
  onPress: () => void;
}

export function SpeechOverlayButton({ icon, label, tone, disabled = false, busy = false, onPress }: ButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...ariaState({ disabled, busy })}
      disabled={disabled}
      // This button lies over the one that has opened the overlay.
      onPress={unlessSecondPress(onPress)}
      style={({ pressed }) => [
        styles.button,
        styles[`${tone}Button`],
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      {busy ? (
        <ActivityIndicator aria-hidden uniProps={({ colors }) => ({ color: colorOf[tone](colors) })} />
      ) : (
        <ThemedIcon icon={icon} size={ICON_SIZE.lg} color={colorOf[tone]} />
      )}
    </Pressable>
  );
}

const BUTTON = 44;

const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth, opacity }) => ({
  bar: {
    minHeight: BUTTON + 2 * spacing[1],
    paddingHorizontal: spacing[1],
    paddingVertical: spacing[1] - borderWidth[1],
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    borderWidth: borderWidth[1],
    borderRadius: borderRadius["2xl"],
  },
  accent: { borderColor: colors.accent, backgroundColor: colors.accent },
  plain: { borderColor: colors.border, backgroundColor: colors.surface1 },
  button: {
    width: BUTTON,
    height: BUTTON,
    flexShrink: 0,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: borderRadius.full,
  },
  darkButton: { backgroundColor: "rgba(0, 0, 0, 0.15)" },
  lightButton: { backgroundColor: "rgba(255, 255, 255, 0.25)" },
  strongButton: { backgroundColor: colors.accentForeground },
  plainButton: { borderWidth: borderWidth[1], borderColor: colors.border, backgroundColor: colors.surface2 },
  dangerButton: { backgroundColor: colors.palette.red[600] },
  pressed: { opacity: 0.8 },
  disabled: { opacity: opacity[50] },
}));
