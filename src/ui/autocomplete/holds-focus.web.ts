/*
 * Listens for focusin and focusout on the view's element. Unlike focus and blur these bubble, so
 * one pair of listeners hears about everything inside the view.
 */
import { useEffect, useState, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

/** Whether the keyboard's focus is somewhere in the view. */
export function useHoldsFocus(view: RefObject<HostInstance | null>): boolean {
  const [holdsFocus, setHoldsFocus] = useState(true);
  useEffect(() => {
    const element = domElement(view.current);
    if (!element) return;
    const enter = () => setHoldsFocus(true);
    // relatedTarget is what takes the focus next. Moving between two fields of the view stays
    // true; null, where nothing in the page takes it, gives false.
    const leave = ({ relatedTarget }: FocusEvent) =>
      setHoldsFocus(relatedTarget instanceof Node && element.contains(relatedTarget));
    element.addEventListener("focusin", enter);
    element.addEventListener("focusout", leave);
    return () => {
      element.removeEventListener("focusin", enter);
      element.removeEventListener("focusout", leave);
    };
  }, [view]);
  return holdsFocus;
}
