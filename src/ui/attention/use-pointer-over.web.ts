import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { useStableEvent } from "../use-stable-event";

/**
 * Tells when a mouse comes over a view and when it leaves. A finger does not count: browsers tell of it too, and only of
 * its coming. Nor does a menu that was opened from inside the view and stands elsewhere on the page; React's own events
 * would come from there too.
 */
export function usePointerOver(view: RefObject<HostInstance | null>, onChange: (isOver: boolean) => void): void {
  const report = useStableEvent(onChange);
  useEffect(() => {
    const element = domElement(view.current);
    if (!element) return;
    const enter = ({ pointerType }: PointerEvent) => {
      if (pointerType !== "touch") report(true);
    };
    const leave = () => report(false);
    element.addEventListener("pointerenter", enter);
    element.addEventListener("pointerleave", leave);
    return () => {
      element.removeEventListener("pointerenter", enter);
      element.removeEventListener("pointerleave", leave);
    };
  }, [view, report]);
}
