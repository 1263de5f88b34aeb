import { useEffect, useRef, useState, type KeyboardEvent, type PointerEvent } from "react";
import { closeOnEscape, registerOverlay } from "@/ui/overlays/overlay-stack";
import { SIDEBAR_RESIZE_ACTIVATION_OFFSET, SIDEBAR_RESIZE_FAIL_OFFSET } from "./sidebar-resize-handle-geometry";

export interface BorderDrag {
  /** By how many px, always from where the drag began. */
  move: (distance: number) => void;
  finish: () => void;
}

interface Options {
  /** "x" for the border between two neighbours side by side. */
  axis: "x" | "y";
  /** Null when there is nothing to drag now. */
  start: () => BorderDrag | null;
  /** How long the pointer rests on the border before it is lit. */
  hoverDelay: number;
}

/** How far a press of an arrow key moves the border. */
const KEY_STEP = 16;
const keys = { x: ["ArrowLeft", "ArrowRight"], y: ["ArrowUp", "ArrowDown"] } as const;

interface HeldBorder {
  /** A second finger on the same border changes nothing. */
  pointerId: number;
  x: number;
  y: number;
  /** Missing while it is not clear yet whether a finger drags the border or scrolls. */
  drag?: BorderDrag | null;
}

/** Lets the pointer and the arrow keys move a border. The handlers belong to the element that can be grabbed. */
export function useBorderDrag({ axis, start, hoverDelay }: Options) {
  const held = useRef<HeldBorder>(undefined);
  const [isDragging, setIsDragging] = useState(false);
  const [isHovered, setIsHovered] = useState(false);
  const hover = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hover.current), []);

  // Escape puts the border back, and does nothing else meanwhile.
  useEffect(() => {
    if (!isDragging) return undefined;
    const putBack = () => {
      const drag = held.current?.drag;
      held.current = undefined;
      setIsDragging(false);
      drag?.move(0);
      drag?.finish();
    };
    return registerOverlay({ layer: Infinity, onKeyDown: closeOnEscape(putBack) });
  }, [isDragging]);

  function down(event: PointerEvent<HTMLElement>) {
    if (held.current || event.button !== 0) return;
    event.stopPropagation();
    // Else the pointer would select what it passes over, and the text that is being written would lose the focus.
    event.preventDefault();
    const { pointerId, clientX: x, clientY: y } = event;
    event.currentTarget.setPointerCapture(pointerId);
    held.current = { pointerId, x, y, ...(event.pointerType !== "touch" && { drag: start() }) };
    setIsDragging(true);
  }
  function end(event: PointerEvent) {
    const border = held.current;
    if (border?.pointerId !== event.pointerId) return;
    held.current = undefined;
    setIsDragging(false);
    border.drag?.finish();
  }
  function move(event: PointerEvent) {
    const border = held.current;
    if (border?.pointerId !== event.pointerId) return;
    const [x, y] = [event.clientX - border.x, event.clientY - border.y];
    const [along, across] = axis === "x" ? [x, y] : [y, x];
    if (border.drag === undefined) {
      if (Math.abs(across) > SIDEBAR_RESIZE_FAIL_OFFSET) return end(event);
      if (Math.abs(along) < SIDEBAR_RESIZE_ACTIVATION_OFFSET) return;
      border.drag = start();
    }
    border.drag?.move(along);
  }
  function pressKey(event: KeyboardEvent) {
    const [back, forward] = keys[axis];
    const step = Number(event.key === forward) - Number(event.key === back);
    if (step === 0) return;
    event.preventDefault();
    event.stopPropagation();
    const drag = start();
    drag?.move(step * KEY_STEP);
    drag?.finish();
  }

  return {
    isDragging,
    isHovered,
    handlers: {
      onPointerDown: down,
      onPointerMove: move,
      onPointerUp: end,
      onPointerCancel: end,
      onLostPointerCapture: end,
      onPointerEnter() {
        clearTimeout(hover.current);
        hover.current = setTimeout(() => setIsHovered(true), hoverDelay);
      },
      onPointerLeave() {
        clearTimeout(hover.current);
        setIsHovered(false);
      },
      onKeyDown: pressKey,
    },
  };
}
