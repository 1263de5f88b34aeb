const POINTER_HANDLE_WIDTH = 10;
const TOUCH_HANDLE_WIDTH = 24;
const TOUCH_HANDLE_HEIGHT = 88;

/** How far a pointer moves along the axis until it resizes, and across it until it does not. */
export const SIDEBAR_RESIZE_ACTIVATION_OFFSET = 6;
export const SIDEBAR_RESIZE_FAIL_OFFSET = 12;

export interface SidebarResizeHandleGeometry {
  /** From the panel's edge inwards. */
  edgeOffset: number;
  width: number;
  /** Null for all of the panel's height. */
  height: number | null;
}

/** A mouse finds the edge itself; a finger needs a place to grip inside the panel. */
export function resolveSidebarResizeHandleGeometry(hasFinePointer: boolean): SidebarResizeHandleGeometry {
  return hasFinePointer
    ? { edgeOffset: -POINTER_HANDLE_WIDTH / 2, width: POINTER_HANDLE_WIDTH, height: null }
    : { edgeOffset: 0, width: TOUCH_HANDLE_WIDTH, height: TOUCH_HANDLE_HEIGHT };
}
