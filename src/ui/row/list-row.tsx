import type { ReactNode, Ref } from "react";
import {
  Pressable,
  Text,
  View,
  type HostInstance,
  type PressableProps,
  type StyleProp,
  type ViewStyle,
} from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { rowHighlightStyle } from "./row-highlight";

export interface ListRowProps extends Pick<PressableProps, "onPress" | "onLongPress" | "onHoverIn" | "testID"> {
  ref?: Ref<HostInstance>;
  label: string;
  /** A second, smaller text: after the label or, with `isTall`, below it, where it has several lines. */
  description?: string;
  /** In a slot as wide as an icon, so that the labels of a list line up. */
  leading?: ReactNode;
  trailing?: ReactNode;
  /** Told to screen readers only: a list shows its choice in its own way, a picker by a check mark in `trailing`. */
  selected?: boolean;
  active?: boolean;
  disabled?: boolean;
  isTall?: boolean;
  /** The pointer lights the row by itself. Leave it out where moving the pointer makes a row the active one. */
  hovers?: boolean;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
}

/** A row that can be pressed, in whatever list: pickers, the palette, the sidebar, files. */
export function ListRow({
  label,
  description,
  leading,
  trailing,
  selected,
  active,
  disabled = false,
  isTall = false,
  hovers = false,
  accessibilityLabel = label,
  style,
  ...pressable
}: ListRowProps) {
  return (
    <Pressable
      {...pressable}
      role="button"
      aria-label={accessibilityLabel}
      {...(isWeb ? { "aria-pressed": selected } : { "aria-selected": selected })}
      aria-disabled={disabled}
      disabled={disabled}
      style={({ pressed }) => [styles.row, rowHighlightStyle({ pressed, active, disabled }, { hovers }), style]}
    >
      {leading && <View style={styles.slot}>{leading}</View>}
      <View style={isTall ? styles.stackedTexts : styles.texts}>
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
        {description && (
          <Text numberOfLines={isTall ? 3 : 1} style={styles.description}>
            {description}
          </Text>
        )}
      </View>
      {trailing}
    </Pressable>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 36 },
    marginHorizontal: spacing[1],
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[1],
    borderRadius: borderRadius.md,
    // The list around it cuts off what stands out.
    _web: { outlineOffset: -2 },
  },
  slot: { width: 16, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "baseline", gap: spacing[2] },
  stackedTexts: { flex: 1, minWidth: 0 },
  label: { flexShrink: 0, maxWidth: "100%", color: colors.foreground, ...text.body },
  description: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
}));
