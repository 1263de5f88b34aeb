/*
 * Draws a bordered button with the current choice and a chevron, and passes the remaining props on
 * to the menu trigger that it wraps. Its measures come from the control geometry, and one size
 * picks both the frame's style and the chevron's size.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { buttonIconSize, createControlGeometry, type ControlSize } from "../controls/control-geometry";
import { ChevronDown } from "../icons";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import { MenuTrigger, type MenuTriggerProps } from "./menu-root";

interface Props extends Omit<MenuTriggerProps, "children" | "style"> {
  /** The current choice. */
  children: ReactNode;
  leading?: ReactNode;
  /**
   * Used as a key into `styles` and `buttonIconSize`, so each size needs an entry in both.
   */
  size?: ControlSize;
}

/** The button that opens a dropdown to choose from. */
export function DropdownTrigger({ children, leading, size = "sm", disabled = false, ...trigger }: Props) {
  // `disabled` is taken out of the other props because the style needs it too. Its opacity stands
  // last and so wins over the pressed one.
  return (
    <MenuTrigger
      {...trigger}
      disabled={disabled}
      style={({ pressed }) => [styles.frame, styles[size], pressed && styles.pressed, disabled && styles.disabled]}
    >
      {leading}
      <Text numberOfLines={1} style={[styles.label, size === "xs" && styles.labelXs]}>
        {children}
      </Text>
      <View style={styles.chevron}>
        <ThemedIcon icon={ChevronDown} size={buttonIconSize[size]} color={foregroundMuted} />
      </View>
    </MenuTrigger>
  );
}

/**
 * The keys `xs` to `lg` are looked up by the size prop.
 */
const styles = StyleSheet.create((theme) => {
  const { buttonXs, buttonSm, buttonMd, buttonLg, buttonText, buttonTextXs } = createControlGeometry(theme);
  return {
    frame: {
      flexDirection: "row",
      alignItems: "center",
      gap: theme.spacing[2],
      borderWidth: theme.borderWidth[1],
      borderColor: theme.colors.borderAccent,
      backgroundColor: "transparent",
    },
    xs: buttonXs,
    sm: buttonSm,
    md: buttonMd,
    lg: buttonLg,
    pressed: { opacity: 0.85 },
    disabled: { opacity: theme.opacity[50] },
    label: { flexShrink: 1, color: theme.colors.foreground, ...buttonText },
    labelXs: buttonTextXs,
    chevron: { transform: [{ translateY: 1 }] },
  };
});
