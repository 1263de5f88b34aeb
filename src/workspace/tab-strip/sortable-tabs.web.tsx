import { SortableContext } from "@dnd-kit/sortable";
import type { ReactNode } from "react";

/** A mark shows where a tab would land, so the others stay where they are. */
const stayInPlace = () => null;

/** A row of tabs within the drag context of all panes. */
export function SortableTabs({ tabIds, children }: { tabIds: string[]; children: ReactNode }) {
  return (
    <SortableContext items={tabIds} strategy={stayInPlace}>
      {children}
    </SortableContext>
  );
}
