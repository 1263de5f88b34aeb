import type { ReactNode } from "react";

export function SortableTabs({ children }: { tabIds: string[]; children: ReactNode }) {
  return children;
}
