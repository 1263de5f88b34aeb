import { useLayoutEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

/** Scrolls a list as far as it takes to see its highlighted row, whenever that or the list changes. */
export function useRevealedRow(
  list: RefObject<HostInstance | null>,
  rows: readonly unknown[],
  activeIndex: number,
): void {
  useLayoutEffect(() => {
    if (activeIndex < rows.length)
      domElement(list.current)?.children[activeIndex]?.scrollIntoView({ block: "nearest" });
  }, [list, rows, activeIndex]);
}
