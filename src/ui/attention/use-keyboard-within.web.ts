import { useEffect, useState, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { getOverlayRoot } from "../overlays/overlay-root";

/**
 * Whether the keyboard is at work in a view, which then shows what hovering would show. `isOpen` says that a menu or
 * dialog of the view is open. What opened it may be gone when it closes: then the view's first button has the focus, so
 * that the person goes on from here and not from the top of the page.
 */
export function useKeyboardWithin(view: RefObject<HostInstance | null>, isOpen: boolean): boolean {
  const [isWithin, setIsWithin] = useState(false);
  useEffect(() => {
    const element = domElement(view.current);
    if (!element) return;
    const enter = ({ target }: FocusEvent) =>
      setIsWithin(target instanceof Element && target.matches(":focus-visible"));
    const leave = ({ relatedTarget }: FocusEvent) => {
      if (!(relatedTarget instanceof Node && element.contains(relatedTarget))) setIsWithin(false);
    };
    element.addEventListener("focusin", enter);
    element.addEventListener("focusout", leave);
    return () => {
      element.removeEventListener("focusin", enter);
      element.removeEventListener("focusout", leave);
    };
  }, [view]);
  useEffect(() => {
    if (!isOpen) return;
    const element = domElement(view.current);
    return () => {
      // After the menu itself has tried to give the focus back.
      setTimeout(() => {
        const { activeElement, body } = document;
        // A dialog that fades out keeps it until it is gone.
        const isNowhere = !activeElement || activeElement === body || getOverlayRoot().contains(activeElement);
        if (isNowhere) element?.querySelector("button")?.focus({ preventScroll: true });
      });
    };
  }, [view, isOpen]);
  return isWithin;
}
