import type { ReactNode } from "react";

/** A phone keeps what is selected by itself. */
export function SelectionKeeper({ children }: { box: unknown; children: ReactNode }) {
  return children;
}
