import type { ReactNode } from "react";

/** Stands around the pressable by which an item is taken. A page needs no more than what is spread on that. */
export function DragHandle({ children }: { children: ReactNode }) {
  return children;
}
