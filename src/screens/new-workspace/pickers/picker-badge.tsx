/*
 * Draws the badge that the pickers of the new workspace have in common: an icon and a short label
 * in a pressable trigger with a tooltip. It holds no state, so the picker around it says whether
 * it is open and reacts to the press. The style function stands apart so that a trigger of another
 * kind can look the same.
 */
import type { ComponentType, ReactNode, Ref } from "react";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ComboboxTrigger } from "@/ui/combobox/combobox-trigger";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  /**
   * Reaches the trigger itself, so a picker can anchor its list to the badge.
   */
  ref: Ref<HostInstance>;
  /** As screen readers say it. */
  accessibilityLabel: string;
  tooltip: string;
  icon: ReactNode;
  /**
   * Seen on the badge and also spoken after the accessibility label: "Host" with "studio" is read
   * as "Host: studio".
   */
  label: string;
  disabled: boolean;
  isOpen: boolean;
  onPress: () => void;
}

/** One choice of the new workspace, which opens its picker. */
export function PickerBadge({ ref, accessibilityLabel, tooltip, icon, label, disabled, isOpen, onPress }: Props) {
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <ComboboxTrigger
          ref={ref}
          accessibilityLabel={`${accessibilityLabel}: ${label}`}
          aria-expanded={isOpen}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={onPress}
          style={(state) => badgeStyle(state, disabled)}
        >
          <View style={styles.icon}>{icon}</View>
          <Text numberOfLines={1} style={styles.label}>
            {label}
          </Text>
        </ComboboxTrigger>
      </TooltipTrigger>
      <TooltipContent side="top" align="center" offset={8}>
        {tooltip}
      </TooltipContent>
    </Tooltip>
  );
}

/**
 * Fixes size and colour, so icons in badges and in list rows look alike.
 */
export function BadgeIcon({ icon }: { icon: ComponentType<{ size: number; color: string }> }) {
  return <ThemedIcon icon={icon} size={ICON_SIZE.sm} color={foregroundMuted} />;
}

/**
 * Being disabled wins over the pointer: pressed and disabled gives the dimmed style without the
 * lit background. A state that has no `hovered` counts as not hovered.
 */
export const badgeStyle = (
  { pressed, hovered = false }: { pressed: boolean; hovered?: boolean },
  disabled: boolean,
) => [styles.badge, !disabled && (pressed || hovered) && styles.lit, disabled && styles.disabled];

/**
 * The badge stops at 240 and may shrink. The label gives way and is cut to one line, while the
 * icon box keeps its size.
 */
const styles = StyleSheet.create(({ borderRadius, colors, iconSize, spacing, text }) => ({
  badge: {
    // Fingers need more room than a pointer.
    height: { xs: 44, md: 28 },
    maxWidth: 240,
    flexShrink: 1,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
  },
  lit: { backgroundColor: colors.surface2 },
  disabled: { opacity: 0.6 },
  icon: { width: iconSize.md, height: iconSize.md, alignItems: "center", justifyContent: "center", flexShrink: 0 },
  label: { flexShrink: 1, color: colors.foreground, ...text.body },
}));
