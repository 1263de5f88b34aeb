import { useEffect } from "react";
import { makeMutable } from "../animation";
import type { KeyboardFrame } from "./keyboard-frame-values";

const height = makeMutable(0);
const frame: KeyboardFrame = { height, isMoving: makeMutable(false) };

/** A phone's browser draws the keyboard over the page and tells only how much of the page is left in sight. */
function measure(): void {
  const { visualViewport } = window;
  if (!visualViewport) return;
  const isZoomed = visualViewport.scale > 1;
  const covered = window.innerHeight - visualViewport.height - visualViewport.offsetTop;
  height.set(isZoomed ? 0 : Math.max(0, Math.round(covered)));
}

export function useKeyboardFrame(): KeyboardFrame {
  useEffect(() => {
    // One for the life of the page: the same listener is never added twice.
    window.visualViewport?.addEventListener("resize", measure);
    window.visualViewport?.addEventListener("scroll", measure);
    window.addEventListener("resize", measure);
  }, []);
  return frame;
}
