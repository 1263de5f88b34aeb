import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

/**
 * Brings the selected row into sight and has it read out, while the focus stays in the field in which one types. Gives
 * what ends it.
 */
export function announceOption(row: HostInstance | null): (() => void) | undefined {
  const option = domElement(row);
  const field = document.activeElement;
  option?.scrollIntoView({ block: "nearest" });
  if (!option || !field || !field.matches("input, textarea")) return;
  field.ariaAutoComplete = "list";
  field.ariaControlsElements = [option.closest('[role="listbox"]') ?? option];
  field.ariaActiveDescendantElement = option;
  return () => {
    field.ariaAutoComplete = null;
    field.ariaControlsElements = null;
    field.ariaActiveDescendantElement = null;
  };
}
