import type { StyleProp, ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { COMPOSER_TOOLBAR_GEOMETRY } from "./control-density";

interface ControlState {
  pressed: boolean;
  /** What it opens is open. */
  open?: boolean;
  disabled?: boolean;
  iconOnly?: boolean;
}

/** How every control looks that stands below a composer's field. */
export function toolbarControlStyle({ pressed, open, disabled, iconOnly }: ControlState): StyleProp<ViewStyle> {
  return [
    styles.control,
    iconOnly ? styles.iconOnly : styles.labelled,
    disabled ? styles.disabled : pressed || open ? styles.lit : styles.hovers,
  ];
}

const { controlSize, labelPadding, controlGap } = COMPOSER_TOOLBAR_GEOMETRY;

/** Fingers need 44 points: what is missing lies around the control, up to its neighbours. */
export const TOOLBAR_CONTROL_REACH = { top: 8, bottom: 8, left: controlGap / 2, right: controlGap / 2 };
const { top, left } = TOOLBAR_CONTROL_REACH;

const styles = StyleSheet.create(({ borderRadius, colors: { highlight }, opacity }) => ({
  control: {
    height: controlSize,
    borderRadius: borderRadius["2xl"],
    // A page can enlarge the area to press only like this.
    _web: { _before: { content: '""', position: "absolute", top: -top, bottom: -top, left: -left, right: -left } },
  },
  labelled: { flexShrink: 1, paddingHorizontal: labelPadding },
  iconOnly: { width: controlSize, flexShrink: 0, justifyContent: "center" },
  lit: { backgroundColor: highlight.pressed },
  hovers: { _web: { _hover: { backgroundColor: highlight.active } } },
  disabled: { opacity: opacity[50] },
}));
