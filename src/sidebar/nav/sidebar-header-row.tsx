/*
 * Draws the common row of the sidebar: an icon, a label and, under the pointer, its shortcut. The
 * rows of built-in and plugin items both use it in its compact form. It knows nothing of routes:
 * the caller says whether the row is active and what a press does.
 */
import { useState, type ComponentType } from "react";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HEADER_INNER_HEIGHT, HEADER_INNER_HEIGHT_MOBILE } from "@/ui/layout";
import type { ShortcutDisplayChord } from "@/ui/keyboard/format-shortcut";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  icon: ComponentType<{ size: number; color: string }>;
  label: string;
  onPress: () => void;
  /** What it leads to is on screen. */
  isActive?: boolean;
  /** "header": as tall as the header of the screen beside it, with its line. */
  variant?: "header" | "compact";
  /** The keys that do the same, shown beside the pointer's row. */
  shortcutKeys?: ShortcutDisplayChord | null;
  testID?: string;
}

/** A row of the sidebar that leads somewhere. */
export function SidebarHeaderRow({
  icon,
  label,
  onPress,
  isActive = false,
  variant = "header",
  shortcutKeys = null,
  testID,
}: Props) {
  // Held in state because the icon, the label and the shortcut depend on it too, not just the
  // background.
  const [isHovered, setIsHovered] = useState(false);
  // An active row stays lit when the pointer leaves, but its shortcut goes.
  const isLit = isHovered || isActive;
  // For a compact row the style is `false`, which React Native ignores, so the outer view adds
  // neither height nor line.
  return (
    <View style={variant === "header" && styles.header}>
      <Pressable
        role="button"
        aria-label={label}
        aria-current={isActive ? "page" : undefined}
        testID={testID}
        onPress={onPress}
        onHoverIn={() => setIsHovered(true)}
        onHoverOut={() => setIsHovered(false)}
        style={[styles.row, isLit && styles.lit]}
      >
        <ThemedIcon
          icon={icon}
          size={variant === "header" ? ICON_SIZE.md : ICON_SIZE.sm}
          color={isLit ? foreground : foregroundMuted}
        />
        <Text numberOfLines={1} style={[styles.label, isLit && styles.litLabel]}>
          {label}
        </Text>
        {isHovered && <Shortcut chord={shortcutKeys} />}
      </Pressable>
    </View>
  );
}

/**
 * Sizes with `xs` and `md` depend on the width of the screen: a row is at least 44 high on a
 * narrow one and 28 from `md` up. The label's `flex: 1` takes the room that is left, which puts
 * the shortcut at the far end.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  header: {
    height: { xs: HEADER_INNER_HEIGHT_MOBILE, md: HEADER_INNER_HEIGHT },
    justifyContent: "center",
    borderBottomWidth: 1,
    borderColor: colors.border,
    userSelect: "none",
  },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 28 },
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    userSelect: "none",
  },
  lit: { backgroundColor: colors.surfaceSidebarHover },
  label: { flex: 1, color: colors.foregroundMuted, ...text.body },
  litLabel: { color: colors.foreground },
}));
