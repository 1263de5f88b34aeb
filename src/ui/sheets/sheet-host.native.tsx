import type { ReactNode } from "react";

/** A phone's sheets are drawn by the provider at the app's root, outside of where they stand. */
export function SheetHost({ children }: { children: ReactNode }) {
  return children;
}
