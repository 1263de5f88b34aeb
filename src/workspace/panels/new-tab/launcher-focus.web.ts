import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

const steps = new Map([
  ["ArrowDown", 1],
  ["ArrowUp", -1],
]);

interface Use {
  /** The person works in the panel. */
  isInteractive: boolean;
  takesKeyboard: boolean;
}

/** While the person works in the panel, a row has the focus, and the arrow keys lead from one to the next. */
export function useLauncherFocus(panel: RefObject<HostInstance | null>, { isInteractive, takesKeyboard }: Use): void {
  useEffect(() => {
    const root = isInteractive ? domElement(panel.current) : null;
    if (!root) return;
    const listRows = () => [...root.querySelectorAll<HTMLElement>("[data-launcher-row] > :not([aria-disabled=true])")];
    const focusFirst = () => listRows()[0]?.focus({ preventScroll: true });
    let frame = 0;

    function pressed({ target }: PointerEvent): void {
      cancelAnimationFrame(frame);
      if (target instanceof Element && target.closest("button, [role=button], input")) return;
      // The press itself takes the focus away from whatever has it.
      frame = requestAnimationFrame(focusFirst);
    }
    function moved(event: KeyboardEvent): void {
      const step = steps.get(event.key);
      const rows = listRows();
      if (!step || rows.length === 0) return;
      event.preventDefault();
      const index = rows.findIndex((row) => row === document.activeElement);
      const start = index < 0 && step > 0 ? -1 : Math.max(0, index);
      rows.at((start + step) % rows.length)?.focus();
    }
    if (takesKeyboard) focusFirst();
    root.addEventListener("pointerdown", pressed, true);
    root.addEventListener("keydown", moved);
    return () => {
      cancelAnimationFrame(frame);
      root.removeEventListener("pointerdown", pressed, true);
      root.removeEventListener("keydown", moved);
    };
  }, [panel, isInteractive, takesKeyboard]);
}
