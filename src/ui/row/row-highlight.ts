import type { StyleProp, ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";

export interface RowState {
  pressed?: boolean;
  /** The keyboard is on it, or the pointer where that leads the keyboard. */
  active?: boolean;
  /** The current choice. */
  selected?: boolean;
  disabled?: boolean;
}

/**
 * How a row of any list shows its state: by one colour, that of the strongest state. `hovers` is for lists in which the
 * pointer does not lead the keyboard; elsewhere two rows would be lit.
 */
export function rowHighlightStyle(state: RowState, { hovers = false } = {}): StyleProp<ViewStyle> {
  if (state.disabled) return styles.disabled;
  if (state.pressed) return styles.pressed;
  if (state.active) return styles.active;
  if (state.selected) return styles.selected;
  return hovers && styles.hovers;
}

/** With forced colours no background is drawn, but each line is, in a colour that can be seen. */
const whereColorsAreForced = {
  content: '""',
  position: "absolute",
  inset: 0,
  borderWidth: 2,
  borderStyle: "solid",
  borderColor: "transparent",
  pointerEvents: "none",
} as const;

const styles = StyleSheet.create(({ colors: { highlight }, opacity }) => ({
  disabled: { opacity: opacity[50] },
  pressed: { backgroundColor: highlight.pressed },
  active: { backgroundColor: highlight.active, _web: { _after: whereColorsAreForced } },
  selected: { backgroundColor: highlight.selected, _web: { _after: whereColorsAreForced } },
  // Without a drawing for each row that the pointer passes.
  hovers: { _web: { _hover: { backgroundColor: highlight.hovered } } },
}));
