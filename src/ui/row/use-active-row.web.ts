import { useLayoutEffect, useRef } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import type { UseActiveRow } from "./active-row-options";

/** The field in which one types, or the dialog around the row where that has none. */
function findFocused(row: Element): Element | null {
  const dialog = row.closest('[role="dialog"]');
  const { activeElement } = document;
  const isTyping = activeElement?.matches("input, textarea") && (!dialog || dialog.contains(activeElement));
  return isTyping ? activeElement : (dialog?.querySelector("input") ?? dialog);
}

/**
 * Has the row read out that the keyboard is on while the focus stays in a text field, and brings it into sight. The
 * result is the row's reference or, where `active` is an index, that of the view which holds the rows.
 */
export const useActiveRow: UseActiveRow = (active, { list, isInSight = false } = {}) => {
  const view = useRef<HostInstance>(null);
  const show = () => {
    const element = domElement(view.current);
    const isList = typeof active === "number";
    const row = isList ? element?.children[active] : active ? element : null;
    if (!isInSight) row?.scrollIntoView({ block: "nearest" });
    const field = row && findFocused(row);
    if (!field) return;
    const rows = isList ? element : row.closest('[role="listbox"]');
    field.ariaControlsElements = rows && [rows];
    field.ariaActiveDescendantElement = row;
    // In a text area no list is expected, so screen readers are told of it.
    const isWriting = field.matches("textarea");
    if (isWriting) field.ariaAutoComplete = "list";
    return () => {
      field.ariaControlsElements = null;
      field.ariaActiveDescendantElement = null;
      if (isWriting) field.ariaAutoComplete = null;
    };
  };
  useLayoutEffect(show, [active, list, isInSight]);
  return view;
};
