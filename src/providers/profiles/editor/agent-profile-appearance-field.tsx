/*
 * Renders a form field whose trigger shows the profile's glyph and opens a popup with colour cells
 * above icon cells. The field itself keeps just whether it is open or hovered; icon and colour
 * come in as stored strings and go back together through onChange. Pressing a colour leaves the
 * popup open, so another can be tried at once, while pressing an icon closes it. Both grids are
 * built from the same cell component.
 */
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View, type HostInstance } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { Combobox } from "@/ui/combobox/combobox";
import type { ComboboxOption } from "@/ui/combobox/combobox-options";
import { createControlGeometry, resolveControlInteractionStyles } from "@/ui/controls/control-geometry";
import { Field } from "@/ui/controls/field";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { Check, ChevronDown } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import {
  AGENT_PROFILE_COLORS,
  AGENT_PROFILE_ICON_KEYS,
  resolveAgentProfileColor,
  resolveAgentProfileIconKey,
} from "../agent-profile-appearance";
import { agentProfileColor, AgentProfileGlyph } from "../agent-profile-glyph";

interface Props {
  /**
   * Serves three times: as the field's label, as the popup's title and, with the colour's name
   * added, as what a screen reader says for the trigger.
   */
  label: string;
  /** Both as the host keeps them. */
  icon: string;
  /**
   * An empty string stands for no colour; that is what the "none" cell hands back.
   */
  color: string;
  /**
   * Gets both values on every choice, the new one and the other just as it was passed in. A stored
   * icon that matches no cell therefore survives a change of colour, and the other way round.
   */
  onChange: (appearance: { icon: string; color: string }) => void;
  size?: "sm" | "md";
  disabled?: boolean;
}

/** Five icons side by side. */
const PICKER_WIDTH = 242;
/**
 * Empty because the picker is passed as children instead of options. Made once out here, so that
 * Combobox gets the same array on every render.
 */
const noOptions: ComboboxOption[] = [];
/**
 * Fills Combobox's onSelect. There are no options to select, and the cells report their presses
 * themselves.
 */
const ignore = () => {};

/** Chooses a profile's icon and colour. */
export function AgentProfileAppearanceField({ label, icon, color, onChange, size = "md", disabled = false }: Props) {
  const { t } = useTranslation();
  const { theme } = useUnistyles();
  // Ties the popup to the trigger: the Pressable fills it, and Combobox gets it as its anchor.
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  const [isHovered, setHovered] = useState(false);
  // These two resolved values mark the chosen cells and name the colour. The glyph and onChange
  // work with the raw strings, so drawing the field never rewrites what is stored.
  const chosenColor = resolveAgentProfileColor(color);
  // Null here marks the "default" cell, since that cell's key in the icon grid is null too.
  const chosenIcon = resolveAgentProfileIconKey(icon);
  const nameOf = (name: typeof chosenColor) => t(`settings.host.appearance.color.options.${name}`);
  return (
    <Field label={label} testID="agent-profile-icon-field">
      <Pressable
        ref={anchor}
        role="button"
        aria-label={`${label} (${nameOf(chosenColor)})`}
        aria-expanded={isOpen}
        aria-disabled={disabled}
        testID="agent-profile-icon-trigger"
        disabled={disabled}
        onPress={() => setOpen(!isOpen)}
        onHoverIn={() => setHovered(true)}
        onHoverOut={() => setHovered(false)}
        style={({ pressed }) => [
          size === "sm" ? styles.triggerSm : styles.triggerMd,
          resolveControlInteractionStyles(styles, { hovered: isHovered, active: pressed || isOpen, disabled }),
          styles.trigger,
        ]}
      >
        <AgentProfileGlyph icon={icon} color={color} />
        <ThemedIcon icon={ChevronDown} size={ICON_SIZE.sm} color={foregroundMuted} />
      </Pressable>
      <Combobox
        options={noOptions}
        value=""
        onSelect={ignore}
        header={{ title: label }}
        open={isOpen}
        onOpenChange={setOpen}
        anchorRef={anchor}
        desktopMinWidth={PICKER_WIDTH}
        desktopLockWidth
      >
        <View testID="agent-profile-appearance-picker" style={styles.picker}>
          <View style={styles.cells}>
            {AGENT_PROFILE_COLORS.map((name) => (
              <Cell
                key={name}
                label={nameOf(name)}
                testID={`agent-profile-color-cell-${name}`}
                isSelected={name === chosenColor}
                isSmall
                onPress={() => onChange({ icon, color: name === "none" ? "" : name })}
              >
                <View
                  style={[
                    styles.swatch,
                    inlineDynamicStyle({
                      backgroundColor: name === "none" ? theme.colors.surface3 : agentProfileColor(name, theme),
                    }),
                  ]}
                >
                  {name === chosenColor && (
                    <Check
                      size={ICON_SIZE.sm}
                      color={name === "none" ? theme.colors.foreground : theme.colors.surface0}
                    />
                  )}
                </View>
              </Cell>
            ))}
          </View>
          <View style={styles.line} />
          <View style={styles.cells}>
            {[null, ...AGENT_PROFILE_ICON_KEYS].map((key) => (
              <Cell
                key={key}
                label={key ?? "default"}
                testID={`agent-profile-icon-cell-${key ?? "default"}`}
                isSelected={key === chosenIcon}
                onPress={() => {
                  // The default cell's null is stored as an empty string; any other key is stored
                  // as it is.
                  onChange({ icon: key ?? "", color });
                  setOpen(false);
                }}
              >
                <AgentProfileGlyph icon={key} color={color} size={ICON_SIZE.lg} />
              </Cell>
            ))}
          </View>
        </View>
      </Combobox>
    </Field>
  );
}

interface CellProps {
  label: string;
  testID: string;
  isSelected: boolean;
  /**
   * For the colour cells. It also switches off the selected background, as the swatch inside
   * carries a check mark instead.
   */
  isSmall?: boolean;
  onPress: () => void;
  children: ReactNode;
}

/**
 * One pressable choice in the picker. It holds no state: whether it is selected is worked out by
 * the field and passed in, so a cell changes its look once the parent has taken the new value and
 * rendered again.
 */
function Cell({ label, testID, isSelected, isSmall = false, onPress, children }: CellProps) {
  // The selected state needs a different attribute per platform: on the web a button tells it by
  // aria-pressed, which React Native has no counterpart for, so elsewhere aria-selected is set.
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...(isWeb ? { "aria-pressed": isSelected } : { "aria-selected": isSelected })}
      testID={testID}
      onPress={onPress}
      style={({ pressed }) => [
        isSmall ? styles.smallCell : styles.cell,
        isSelected && !isSmall && styles.selectedCell,
        pressed && styles.pressedCell,
      ]}
    >
      {children}
    </Pressable>
  );
}

/**
 * The controlRest, controlHover, controlActive and controlDisabled entries look unused, but the
 * whole object is handed to resolveControlInteractionStyles, so renaming or dropping them would
 * cut the trigger off from its hover, active and disabled looks.
 */
const styles = StyleSheet.create((theme) => {
  const { borderRadius, borderWidth, colors, spacing } = theme;
  const geometry = createControlGeometry(theme);
  // Shared by both cell sizes. The transparent border already takes up its width, so selecting a
  // cell changes colours without shifting what is in it. The const assertion keeps values such as
  // "center" from widening to string, which the style types would refuse.
  const cell = {
    alignItems: "center",
    justifyContent: "center",
    borderRadius: borderRadius.md,
    borderWidth: borderWidth[1],
    borderColor: "transparent",
    _web: { _hover: { backgroundColor: colors.highlight.hovered } },
  } as const;
  // Cells are 44 wide and high from the xs breakpoint on; from md on, icon cells shrink to 40 and
  // colour cells to 32.
  return {
    triggerSm: geometry.fieldControlSm,
    triggerMd: geometry.fieldControlMd,
    controlRest: geometry.controlRest,
    controlHover: geometry.controlHover,
    controlActive: geometry.controlActive,
    controlDisabled: geometry.controlDisabled,
    trigger: {
      flexDirection: "row",
      alignItems: "center",
      gap: spacing[1],
      paddingHorizontal: spacing[2],
      backgroundColor: colors.surface2,
    },
    picker: { padding: spacing[3], gap: spacing[3] },
    cells: { flexDirection: "row", flexWrap: "wrap", gap: spacing[1] },
    line: { height: borderWidth[1], backgroundColor: colors.borderAccent },
    cell: { ...cell, width: { xs: 44, md: 40 }, height: { xs: 44, md: 40 } },
    smallCell: { ...cell, width: { xs: 44, md: 32 }, height: { xs: 44, md: 32 } },
    selectedCell: { backgroundColor: colors.highlight.selected, borderColor: colors.border },
    pressedCell: { opacity: 0.7 },
    swatch: {
      width: 20,
      height: 20,
      alignItems: "center",
      justifyContent: "center",
      borderRadius: borderRadius.full,
      borderWidth: borderWidth[1],
      borderColor: colors.border,
    },
  };
});
