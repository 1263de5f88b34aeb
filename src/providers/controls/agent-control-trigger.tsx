/*
 * Draws the button that shows one setting of an agent and opens the list for changing it. The
 * surface decides between two forms: a row of a sheet with icon, label and value, or a compact
 * toolbar control that can shrink to its icon. Both pass the same state and remaining props to the
 * combobox trigger, so they differ in looks and not in how they open.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ComboboxTrigger, type ComboboxTriggerProps } from "@/ui/combobox/combobox-trigger";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import type { Glyph } from "../models/control-icons";
import { useComposerControlLayout } from "./control-layout";
import { TOOLBAR_CONTROL_REACH, toolbarControlStyle } from "./toolbar-control-style";

/**
 * The omitted props are set by the component itself; the others reach the combobox trigger.
 */
export interface AgentControlTriggerProps extends Omit<ComboboxTriggerProps, "children" | "chevron" | "style"> {
  icon: Glyph;
  iconColor?: IconColor;
  /** A small control among others, or a row of a sheet. */
  surface?: "toolbar" | "sheet";
  /** What it changes. */
  label: string;
  /** The control's current value. */
  value?: string;
  /** Otherwise the toolbar shows the icon alone. */
  showToolbarLabel?: boolean;
  /**
   * For the toolbar alone; a row never has a caret.
   */
  showCaret?: boolean;
  /** Whether the control's list is open. */
  open?: boolean;
  disabled?: boolean;
}

/** Shows one thing that an agent runs with, and opens what changes it. */
export function AgentControlTrigger({
  icon,
  iconColor = foregroundMuted,
  surface = "toolbar",
  label,
  value = label,
  showToolbarLabel = true,
  showCaret = false,
  open = false,
  disabled = false,
  ...trigger
}: AgentControlTriggerProps) {
  // Used by the toolbar form, but read before the forms part, because hooks have to run in the
  // same order on each render.
  const { glyphSize } = useComposerControlLayout();
  const isRow = surface === "sheet";
  // The caller's props come last, so an aria-expanded among them wins over open.
  const common = { "aria-expanded": open, disabled, ...trigger };
  // While pressed or open, a row swaps its hover style for the lit one, so hovering can't cover
  // the lit colour.
  if (isRow)
    return (
      <ComboboxTrigger
        {...common}
        chevron={null}
        block
        style={({ pressed }) => [
          styles.row,
          pressed || open ? styles.litRow : styles.hoveredRow,
          disabled && styles.disabled,
        ]}
      >
        <View style={styles.slot}>
          <ThemedIcon icon={icon} size={ICON_SIZE.md} color={iconColor} />
        </View>
        <Text numberOfLines={1} style={styles.rowLabel}>
          {label}
        </Text>
        <Text numberOfLines={1} style={styles.rowValue}>
          {value}
        </Text>
      </ComboboxTrigger>
    );
  // An undefined chevron leaves the trigger its own default, while null removes it.
  return (
    <ComboboxTrigger
      {...common}
      chevron={showCaret ? undefined : null}
      hitSlop={TOOLBAR_CONTROL_REACH}
      style={({ pressed }) => toolbarControlStyle({ pressed, open, disabled, iconOnly: !showToolbarLabel })}
    >
      <ThemedIcon icon={icon} size={glyphSize} color={iconColor} />
      {showToolbarLabel && (
        <Text numberOfLines={1} style={styles.value}>
          {value}
        </Text>
      )}
    </ComboboxTrigger>
  );
}

/**
 * In a row the label takes the free width and the value at most 45% of it all, so that a long
 * value can't push the label out.
 */
const styles = StyleSheet.create(({ borderRadius, colors, opacity, spacing, text }) => ({
  value: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  row: {
    minHeight: 44,
    paddingHorizontal: spacing[3],
    borderRadius: borderRadius["2xl"],
    backgroundColor: colors.surface1,
  },
  litRow: { backgroundColor: colors.highlight.pressed },
  hoveredRow: { _web: { _hover: { backgroundColor: colors.highlight.hovered } } },
  disabled: { opacity: opacity[50] },
  slot: { width: 20, flexShrink: 0, alignItems: "center" },
  rowLabel: { flex: 1, color: colors.foreground, ...text.body },
  rowValue: { maxWidth: "45%", color: colors.foregroundMuted, ...text.body },
}));
