import type { ComponentType, Ref } from "react";
import { Pressable, Text, type HostInstance, type PressableProps } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { isWeb } from "@/device/platform";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { ariaState } from "@/ui/controls/aria-state";
import { keepsFocus } from "@/ui/controls/keeps-focus";
import type { ShortcutDisplayChord } from "@/ui/keyboard/format-shortcut";
import { ShortcutHint } from "@/ui/keyboard/shortcut-hint";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";

type RoundButtonTone = "plain" | "accent" | "danger";

interface Props extends Omit<PressableProps, "children" | "style" | "accessibilityLabel"> {
  ref?: Ref<HostInstance>;
  icon: ComponentType<{ size: number; color: string }>;
  /** What it does, for screen readers. */
  label: string;
  /** The same in short, for the text beside the pointer. */
  hint?: string;
  /** The keys that do the same. */
  shortcut?: ShortcutDisplayChord | null;
  tone?: RoundButtonTone;
  /** A word in the icon's place. */
  text?: string | undefined;
  /** Something is under way. */
  busy?: boolean;
}

export const COMPOSER_ICON_SIZE = isWeb ? ICON_SIZE.md : ICON_SIZE.lg;

const colorOf: Record<RoundButtonTone, IconColor> = {
  plain: foregroundMuted,
  accent: (colors) => colors.accentForeground,
  danger: (colors) => colors.palette.white,
};

/** The buttons in a composer's row. */
export function RoundButton({ hint, shortcut = null, ...button }: Props) {
  return (
    <Tooltip delayDuration={0}>
      <TooltipTrigger asChild>
        <BareButton {...button} />
      </TooltipTrigger>
      <TooltipContent side="top" offset={8}>
        <ShortcutHint label={hint ?? button.label} chord={shortcut} />
      </TooltipContent>
    </Tooltip>
  );
}

function BareButton({
  icon,
  label,
  tone = "plain",
  text,
  busy = false,
  disabled = false,
  ...pressable
}: Omit<Props, "hint" | "shortcut">) {
  const color = colorOf[tone];
  // A finger that is done with the field puts the keyboard away.
  const hasFinePointer = useHasFinePointer();
  return (
    <Pressable
      hitSlop={8}
      {...(hasFinePointer && keepsFocus)}
      {...pressable}
      {...ariaState({ disabled: disabled ?? false, busy })}
      role="button"
      aria-label={label}
      disabled={disabled}
      style={({ pressed }) => [roundButtonStyle({ tone, pressed, disabled }), text !== undefined && styles.wide]}
    >
      {busy ? (
        <ActivityIndicator
          aria-hidden
          size={COMPOSER_ICON_SIZE}
          uniProps={({ colors }) => ({ color: color(colors) })}
        />
      ) : text === undefined ? (
        <ThemedIcon icon={icon} size={COMPOSER_ICON_SIZE} color={color} />
      ) : (
        <Text style={[styles.text, tone === "accent" && styles.accentText]}>{text}</Text>
      )}
    </Pressable>
  );
}

/** For what is no button of this kind and stands in the same row. */
export function roundButtonStyle(state: { tone?: RoundButtonTone; pressed?: boolean; disabled?: boolean | null }) {
  const { tone = "plain", pressed, disabled } = state;
  return [styles.button, styles[tone], pressed && styles.pressed, disabled && styles.disabled];
}

const styles = StyleSheet.create((theme) => {
  const { colors, spacing, borderRadius, opacity, text } = theme;
  // Fingers need 44 points. What is missing lies around the button, where a page knows no other way.
  const reach = { content: '""', position: "absolute", inset: { xs: -4, md: -8 } } as const;
  return {
    button: {
      minWidth: { xs: 36, md: 28 },
      height: { xs: 36, md: 28 },
      flexShrink: 0,
      alignItems: "center",
      justifyContent: "center",
      borderRadius: borderRadius.full,
      _web: { _before: reach },
    },
    wide: { paddingHorizontal: spacing[3] },
    plain: { _web: { _hover: { backgroundColor: colors.interactionHighlight } } },
    accent: { backgroundColor: colors.accent },
    danger: { backgroundColor: colors.palette.red[600] },
    pressed: { opacity: 0.8 },
    disabled: { opacity: opacity[50] },
    text: { color: colors.foreground, ...text.captionStrong },
    accentText: { color: colors.accentForeground },
  };
});
