/*
 * Draws the closed face of a select field: whatever leads, one line of text, a spinner while
 * loading, and an arrow. It keeps no state and handles no press. Whoever wraps it passes in hover,
 * focus, active and disabled, which go to resolveControlInteractionStyles, and the result is laid
 * over the frame's own styles. The text is the first one present of `label`, the display's label
 * and the placeholder.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "../controls/activity-indicator";
import { createControlGeometry, resolveControlInteractionStyles } from "../controls/control-geometry";
import { ChevronDown } from "../icons";
import { ICON_SIZE } from "../theme/scales";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

/** What stands for the current choice. */
export interface SelectFieldDisplay {
  label: string;
  /**
   * Not drawn by the trigger; SelectField shows it in place of its hint.
   */
  description?: string;
}

interface Props {
  display?: SelectFieldDisplay | null;
  /** A label in place of the choice's own. */
  label?: string;
  /** Drawn as a text that waits for a choice; by itself where there is none. */
  isPlaceholder?: boolean;
  placeholder?: string;
  hovered?: boolean;
  focused?: boolean;
  active?: boolean;
  disabled?: boolean;
  loading?: boolean;
  leading?: ReactNode;
  size?: "sm" | "md";
  testID?: string;
}

/** How a form shows a choice. It has to stand in something that can be pressed. */
export function SelectFieldTrigger({
  display,
  label,
  isPlaceholder = !display,
  placeholder,
  hovered = false,
  focused = false,
  active = false,
  disabled = false,
  loading = false,
  leading,
  size = "md",
  testID,
}: Props) {
  // Whether the text is muted depends on `display` alone unless the caller decides: a `label`
  // given without a display still looks like a placeholder until `isPlaceholder` is passed as
  // false.
  return (
    <View
      testID={testID}
      style={[
        styles.frame,
        size === "sm" ? styles.frameSm : styles.frameMd,
        resolveControlInteractionStyles(styles, { hovered, focused, active, disabled }),
      ]}
    >
      {leading}
      <Text numberOfLines={1} style={[styles.text, isPlaceholder && styles.placeholder]}>
        {label ?? display?.label ?? placeholder}
      </Text>
      {loading && (
        <View style={styles.spinner}>
          <LoadingSpinner size={ICON_SIZE.sm} />
        </View>
      )}
      <ThemedIcon icon={ChevronDown} size={ICON_SIZE.md} color={foregroundMuted} />
    </View>
  );
}

const styles = StyleSheet.create((theme) => {
  // The four control styles taken from here are named nowhere else in the component. They reach
  // resolveControlInteractionStyles through `styles`, so renaming a key changes what that function
  // is given.
  const geometry = createControlGeometry(theme);
  return {
    frame: {
      flexDirection: "row",
      alignItems: "center",
      gap: theme.spacing[2],
      backgroundColor: theme.colors.surface2,
    },
    frameSm: geometry.fieldControlSm,
    frameMd: geometry.fieldControlMd,
    controlRest: geometry.controlRest,
    controlHover: geometry.controlHover,
    controlActive: geometry.controlActive,
    controlDisabled: geometry.controlDisabled,
    text: { flex: 1, color: theme.colors.foreground, ...geometry.fieldTextMd },
    placeholder: { color: theme.colors.foregroundMuted },
    spinner: { width: ICON_SIZE.md, alignItems: "center" },
  };
});
