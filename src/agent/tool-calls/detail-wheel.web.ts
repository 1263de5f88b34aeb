/*
 * Keeps a wheel event from bubbling out of the details when an element from the pointer up to
 * their frame can still scroll that way; otherwise the event goes on to the conversation.
 */
import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { canElementScrollInDirection, SCROLL_TOLERANCE } from "@/ui/can-element-scroll.web";
import { domElement } from "@/ui/dom-element";

/** Whether something between the pointer and the details' own frame takes the wheel. */
export function shouldStopDetailWheelPropagation(
  { target, deltaX, deltaY, shiftKey }: Pick<WheelEvent, "target" | "deltaX" | "deltaY" | "shiftKey">,
  details: Element,
): boolean {
  // A text node can't scroll by itself, so the search begins at its parent element.
  const start = target instanceof Element ? target : target instanceof Node ? target.parentElement : null;
  const canScroll = (axis: "x" | "y", delta: number) => {
    if (Math.abs(delta) <= SCROLL_TOLERANCE) return false;
    // The frame is tried as well before the walk ends there, or at the root if the frame isn't
    // met.
    for (let element = start ?? details; ; element = element.parentElement) {
      if (canElementScrollInDirection(element, axis, delta)) return true;
      if (element === details || !element.parentElement) return false;
    }
  };
  // With shift held, a deltaX of 0 and a deltaY of 40 are also tried as 40 sideways.
  return canScroll("y", deltaY) || canScroll("x", deltaX || (shiftKey ? deltaY : 0));
}

/** While details scroll under the pointer, the conversation around them hears nothing of the wheel. */
export function useDetailWheelPropagationBlocker(details: RefObject<HostInstance | null>): void {
  useEffect(() => {
    const element = domElement(details.current);
    if (!element) return;
    const keepInside = (event: WheelEvent) => {
      if (shouldStopDetailWheelPropagation(event, element)) event.stopPropagation();
    };
    // Passive, since the handler doesn't cancel the browser's own scrolling.
    element.addEventListener("wheel", keepInside, { passive: true });
    return () => element.removeEventListener("wheel", keepInside);
  }, [details]);
}
