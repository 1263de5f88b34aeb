/** A phone shows one pane at a time, and its tabs stay where they are. */
export function useTabDragHandle(_tab: { paneId: string; tabId: string; choose: () => void }) {
  return { handle: {}, isDragging: false };
}
