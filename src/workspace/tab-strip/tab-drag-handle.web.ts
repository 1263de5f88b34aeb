import { useSortable } from "@dnd-kit/sortable";
import type { KeyDownEvent } from "react-native";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { guardDragListeners } from "@/ui/draggable-list/drag-listeners";
import type { WorkspaceTabDragData } from "../split/tab-drag-data";

interface Tab {
  paneId: string;
  tabId: string;
  choose: () => void;
}

/** Lets a tab be dragged, and others be dropped on it. Its keys are here too: the space bar, and those of the drag. */
export function useTabDragHandle({ paneId, tabId, choose }: Tab) {
  const data: WorkspaceTabDragData = { kind: "workspace-tab", paneId, tabId };
  const { attributes, listeners, setNodeRef, isDragging } = useSortable({ id: tabId, data });
  // The element has the role of a tab already, so only the description is taken over.
  const { "aria-describedby": instructions } = attributes;
  const press = pressWithSpace(choose);
  const dragging: { onKeyDown?: (event: KeyDownEvent) => void } = guardDragListeners(listeners);
  const onKeyDown = (event: KeyDownEvent) => {
    press?.(event);
    dragging.onKeyDown?.(event);
  };
  return {
    handle: {
      "aria-describedby": instructions,
      ...dragging,
      onKeyDown,
      triggerRef: setNodeRef as unknown as () => void,
    },
    isDragging,
  };
}
