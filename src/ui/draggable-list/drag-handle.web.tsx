import type { ReactNode } from "react";

/**
 * Stands around the pressable by which an item is taken. A page needs no element here: the item's `dragHandle` is
 * spread on the pressable itself.
 */
export function DragHandle({ children }: { children: ReactNode }) {
  return children;
}
