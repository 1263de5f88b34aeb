import { useLayoutEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/** The tree keeps the focus, and tells which of its rows the keyboard is on. */
export function useCurrentTreeItem(row: RefObject<HostInstance | null>, isCurrent: boolean): void {
  useLayoutEffect(() => {
    const element = isCurrent ? domElement(row.current) : null;
    const tree = element?.closest('[role="tree"]');
    if (!tree) return;
    tree.ariaActiveDescendantElement = element;
    return () => {
      tree.ariaActiveDescendantElement = null;
    };
  }, [row, isCurrent]);
}
