import { useSortable } from "@dnd-kit/sortable";
import type { WorkspaceTabDragData } from "../split/tab-drag-data";

/** Lets a tab be dragged, and others be dropped on it. */
export function useTabDragHandle({ paneId, tabId }: { paneId: string; tabId: string }) {
  const data: WorkspaceTabDragData = { kind: "workspace-tab", paneId, tabId };
  const { attributes, listeners, setNodeRef, isDragging } = useSortable({ id: tabId, data });
  // It is a tab, and says so itself.
  const { "aria-describedby": instructions } = attributes;
  return {
    handle: { "aria-describedby": instructions, ...listeners, triggerRef: setNodeRef as unknown as () => void },
    isDragging,
  };
}
