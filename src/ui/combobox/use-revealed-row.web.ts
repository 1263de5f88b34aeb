import { useLayoutEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

/** Scrolls a list as far as it takes to see its highlighted row, whenever that or the list changes. */
export function useRevealedRow(
  list: RefObject<HostInstance | null>,
  rows: readonly { id: string }[],
  activeId: string | undefined,
): void {
  useLayoutEffect(() => {
    const row = domElement(list.current)?.children[rows.findIndex(({ id }) => id === activeId)];
    row?.scrollIntoView({ block: "nearest" });
  }, [list, rows, activeId]);
}
