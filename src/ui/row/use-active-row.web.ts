import { useLayoutEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

/**
 * While the keyboard is on a row, which is in sight then, the row is read out; the focus itself stays in the search field
 * of the dialog around it.
 */
export function useActiveRow(row: RefObject<HostInstance | null>, isActive: boolean): void {
  useLayoutEffect(() => {
    const element = isActive ? domElement(row.current) : null;
    const dialog = element?.closest('[role="dialog"]');
    const focused = dialog?.querySelector("input") ?? dialog;
    if (!element || !focused) return;
    element.scrollIntoView({ block: "nearest" });
    focused.ariaActiveDescendantElement = element;
    return () => {
      focused.ariaActiveDescendantElement = null;
    };
  }, [row, isActive]);
}
