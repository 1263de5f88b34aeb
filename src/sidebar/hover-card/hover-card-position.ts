import type { Rect } from "@/ui/overlays/floating-types";

/** What stays free between the card and the window's edges. */
const MARGIN = 8;

interface Options {
  triggerRect: Rect;
  contentSize: { width: number; height: number };
  displayArea: Rect;
  /** The gap to the trigger. */
  offset: number;
}

/** To the right of the trigger, or to its left where the right has no room; level with its top as far as that goes. */
export function computeHoverCardPosition({ triggerRect, contentSize, displayArea, offset }: Options) {
  const { width, height } = contentSize;
  const right = triggerRect.x + triggerRect.width + offset;
  const fits = right + width <= displayArea.width - MARGIN;
  const x = fits ? right : triggerRect.x - width - offset;
  const lowest = displayArea.y + displayArea.height - height - MARGIN;
  return {
    x: Math.max(MARGIN, Math.min(displayArea.width - width - MARGIN, x)),
    y: Math.max(displayArea.y + MARGIN, Math.min(lowest, triggerRect.y)),
  };
}
