import { useEffect, useEffectEvent, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";

interface Trigger {
  open: boolean;
  hover: (() => void) | undefined;
  hide: () => void;
  triggerRef: RefObject<HostInstance | null>;
  contentId: string;
}

/**
 * Opens and closes a tooltip by what happens to its trigger's element, whichever component draws that. `isOff` has screen
 * readers call it disabled, while it goes on to notice the pointer.
 */
export function useTooltipTriggerEvents(trigger: Trigger, enabled: boolean, isOff = false): void {
  const { open, triggerRef, contentId } = trigger;
  const hover = useEffectEvent(() => trigger.hover?.());
  const hide = useEffectEvent(() => trigger.hide());

  useEffect(() => {
    const element = domElement(triggerRef.current);
    if (!element || !enabled) return;
    const listeners = new AbortController();
    const on = <Type extends keyof HTMLElementEventMap>(
      type: Type,
      listener: (event: HTMLElementEventMap[Type]) => void,
    ) => element.addEventListener(type, listener, { signal: listeners.signal });
    // Only a pointer that moves counts: it may merely have rested where a control appears.
    let isOver = false;
    on("pointermove", ({ pointerType }) => {
      if (pointerType !== "touch" && !isOver) hover();
      isOver = true;
    });
    on("pointerleave", () => {
      isOver = false;
      hide();
    });
    on("pointerdown", () => hide());
    // Where there are only fingers, it is a field that leaves its visible focus to whatever comes next.
    const isByKeyboard = () => element.matches(":focus-visible") && window.matchMedia("(any-pointer: fine)").matches;
    on("focusin", () => isByKeyboard() && hover());
    on("focusout", () => hide());
    return () => {
      listeners.abort();
      hide();
    };
  }, [triggerRef, enabled]);

  // A page's `Pressable` writes this only together with the element's own `disabled`.
  useEffect(() => {
    const element = domElement(triggerRef.current);
    if (!element || !isOff) return;
    element.setAttribute("aria-disabled", "true");
    return () => element.removeAttribute("aria-disabled");
  }, [triggerRef, isOff]);

  useEffect(() => {
    const element = domElement(triggerRef.current);
    if (!element || !open) return;
    element.setAttribute("aria-describedby", contentId);
    const listeners = new AbortController();
    const capture = { capture: true, signal: listeners.signal };
    document.addEventListener("pointerdown", () => hide(), capture);
    document.addEventListener("keydown", ({ key }) => key === "Escape" && hide(), capture);
    return () => {
      listeners.abort();
      element.removeAttribute("aria-describedby");
    };
  }, [triggerRef, open, contentId]);
}
