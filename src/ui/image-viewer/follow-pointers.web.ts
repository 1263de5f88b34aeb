import type { Point } from "./viewport-geometry";

interface PointerHandlers {
  /** Where the fingers are, or the mouse with its button down, and where they were. */
  onDrag: (before: readonly Point[], after: readonly Point[]) => void;
  onDragEnd: () => void;
  onPress: (point: Point) => void;
  onDoublePress: () => void;
  /** Answers true when the page must not scroll or zoom by it. */
  onWheel: (event: WheelEvent, point: Point) => boolean;
}

/** A finger or a mouse that moves less than this has pressed, not dragged. */
const PRESS_RADIUS = 5;

/** Tells what mouse, trackpad and fingers do on an element, in its own coordinates. Gives back what ends it. */
export function followPointers(element: HTMLElement, handlers: PointerHandlers): () => void {
  const pointers = new Map<number, Point>();
  let pressedAt: Point | null = null;
  const locate = (event: MouseEvent): Point => {
    const { left, top } = element.getBoundingClientRect();
    return { x: event.clientX - left, y: event.clientY - top };
  };

  function press(event: PointerEvent) {
    if (event.button !== 0) return;
    pressedAt = pointers.size === 0 ? locate(event) : null;
    pointers.set(event.pointerId, locate(event));
    element.setPointerCapture(event.pointerId);
  }
  function move(event: PointerEvent) {
    if (!pointers.has(event.pointerId)) return;
    const before = [...pointers.values()];
    const point = locate(event);
    if (pressedAt && Math.hypot(point.x - pressedAt.x, point.y - pressedAt.y) < PRESS_RADIUS) return;
    pressedAt = null;
    pointers.set(event.pointerId, point);
    handlers.onDrag(before, [...pointers.values()]);
  }
  function release(event: PointerEvent) {
    if (!pointers.delete(event.pointerId)) return;
    if (event.type === "pointercancel") pressedAt = null;
    if (!pressedAt && pointers.size === 0) handlers.onDragEnd();
  }
  /** Only now: what a press takes away must still be there when the browser clicks, or it clicks on what lies below. */
  function click({ detail: count }: MouseEvent) {
    // Who clicks twice to open something has not pressed what has just appeared there.
    if (pressedAt && count < 2) handlers.onPress(pressedAt);
    pressedAt = null;
  }
  function turn(event: WheelEvent) {
    if (handlers.onWheel(event, locate(event))) event.preventDefault();
  }

  const controller = new AbortController();
  const { signal } = controller;
  element.addEventListener("pointerdown", press, { signal });
  element.addEventListener("pointermove", move, { signal });
  element.addEventListener("pointerup", release, { signal });
  element.addEventListener("pointercancel", release, { signal });
  element.addEventListener("click", click, { signal });
  element.addEventListener("dblclick", handlers.onDoublePress, { signal });
  element.addEventListener("wheel", turn, { signal, passive: false });
  return () => controller.abort();
}
