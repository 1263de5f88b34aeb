import { useLayoutEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

/** The focus stays in the field; screen readers read out the row that Enter would choose. */
export function useReadOut(row: RefObject<HostInstance | null>, isActive: boolean): void {
  useLayoutEffect(() => {
    const element = isActive ? domElement(row.current) : null;
    const field = element?.closest('[role="dialog"]')?.querySelector("input");
    if (!element || !field) return;
    field.ariaActiveDescendantElement = element;
    return () => {
      field.ariaActiveDescendantElement = null;
    };
  }, [row, isActive]);
}
