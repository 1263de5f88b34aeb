import type { ReactNode } from "react";

/** A phone's sheet needs nothing around its content. */
export function BottomSheetScope({ children }: { label?: string; onClose: () => void; children: ReactNode }) {
  return children;
}
