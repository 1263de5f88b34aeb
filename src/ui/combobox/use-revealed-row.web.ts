import { useLayoutEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

/**
 * Scrolls a list as far as it takes to see its highlighted row, whenever that or the list changes, and has the row read
 * out. The focus itself stays in the search field, or on the picker where that has none.
 */
export function useRevealedRow(
  list: RefObject<HostInstance | null>,
  rows: readonly unknown[],
  activeIndex: number,
  isInSight = false,
): void {
  useLayoutEffect(() => {
    const row = activeIndex < rows.length ? domElement(list.current)?.children[activeIndex] : undefined;
    if (!isInSight) row?.scrollIntoView({ block: "nearest" });
    const picker = row?.closest('[role="dialog"]');
    const focused = picker?.querySelector("input") ?? picker;
    if (!row || !focused) return;
    focused.ariaControlsElements = [row.parentElement!];
    focused.ariaActiveDescendantElement = row;
    return () => {
      focused.ariaControlsElements = null;
      focused.ariaActiveDescendantElement = null;
    };
  }, [list, rows, activeIndex, isInSight]);
}
