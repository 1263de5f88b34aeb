import { useEffect, useEffectEvent, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import type { OverlayKeyEvent } from "./overlay-stack";
import { isImeComposingKeyboardEvent } from "../keyboard/is-ime-composing";

const keepFocus = (event: MouseEvent) => event.preventDefault();

/**
 * Gives a list in a dialog the keys that the dialog itself has no use for, wherever in it the focus is. The mouse leaves
 * the focus where it is, in the search field: what it presses may go with its list.
 */
export function useDialogKeys(list: RefObject<HostInstance | null>, onKeyDown: (event: OverlayKeyEvent) => void): void {
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!isImeComposingKeyboardEvent(event)) onKeyDown(event);
  });
  useEffect(() => {
    const element = domElement(list.current);
    const dialog = element?.closest<HTMLElement>('[role="dialog"]');
    const listen = (event: KeyboardEvent) => handle(event);
    element?.addEventListener("mousedown", keepFocus);
    dialog?.addEventListener("keydown", listen);
    return () => {
      element?.removeEventListener("mousedown", keepFocus);
      dialog?.removeEventListener("keydown", listen);
    };
  }, [list]);
}
