import type { AccessibilityState } from "react-native";

/** A control's state for assistive technology. A page knows it only by these names, and phones know them too. */
export function ariaState({ disabled, busy, checked, expanded, selected }: AccessibilityState) {
  return {
    "aria-disabled": disabled,
    "aria-busy": busy,
    "aria-checked": checked,
    "aria-expanded": expanded,
    "aria-selected": selected,
  };
}
