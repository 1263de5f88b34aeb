import type { ComponentType, ReactNode } from "react";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { Check, File, Folder } from "../icons";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

const kindIcons = new Map<string | undefined, ComponentType<{ size: number; color: string }>>([
  ["directory", Folder],
  ["file", File],
]);

interface ComboboxItemProps {
  label: string;
  description?: string;
  /** "directory" and "file" show an icon. */
  kind?: string;
  /** In the icon's place. */
  leadingSlot?: ReactNode;
  trailingSlot?: ReactNode;
  /** The current choice. */
  selected?: boolean;
  /** Highlighted by the keyboard. */
  active?: boolean;
  disabled?: boolean;
  accessibilityLabel?: string;
  /** Stands on a raised surface. */
  elevated?: boolean;
  onPress: () => void;
  testID?: string;
}

/** The usual row of a picker. */
export function ComboboxItem({
  label,
  description,
  kind,
  leadingSlot,
  trailingSlot,
  selected,
  active = false,
  disabled = false,
  accessibilityLabel = label,
  elevated = false,
  onPress,
  testID,
}: ComboboxItemProps) {
  const icon = kindIcons.get(kind);
  const lead = leadingSlot ?? (icon && <ThemedIcon icon={icon} size={16} color={foregroundMuted} />);
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      {...(isWeb ? { "aria-pressed": selected } : { "aria-selected": selected })}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      testID={testID}
      style={({ pressed }) => [
        styles.row,
        !disabled && (elevated ? styles.hoverElevated : styles.hover),
        pressed && (elevated ? styles.litElevated : styles.lit),
        active && styles.active,
        disabled && styles.disabled,
      ]}
    >
      {lead && <View style={styles.slot}>{lead}</View>}
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
        {description && (
          <Text numberOfLines={1} style={styles.description}>
            {description}
          </Text>
        )}
      </View>
      {(selected || trailingSlot) && (
        <View style={styles.slot}>{selected && <ThemedIcon icon={Check} size={16} color={foregroundMuted} />}</View>
      )}
      {trailingSlot}
    </Pressable>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, spacing }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: 36,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[1],
    // The list around it cuts off what stands out.
    _web: { outlineOffset: -2 },
  },
  hover: { _web: { _hover: { backgroundColor: colors.surface1 } } },
  hoverElevated: { _web: { _hover: { backgroundColor: colors.surface2 } } },
  lit: { backgroundColor: colors.surface1 },
  litElevated: { backgroundColor: colors.surface2 },
  // As in menus: on a light page the fainter one could not be told from no highlight.
  active: { backgroundColor: colors.surface2 },
  disabled: { opacity: 0.55 },
  slot: { width: 16, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "baseline", gap: spacing[2] },
  label: { flexShrink: 0, maxWidth: "100%", color: colors.foreground, fontSize: fontSize.base },
  description: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, fontSize: fontSize.sm },
}));
