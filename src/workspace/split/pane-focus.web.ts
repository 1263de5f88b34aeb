import { useEffect, useRef } from "react";

/** A key that was pressed so long ago did not bring the focus here. */
const KEY_EFFECT_MS = 100;

/**
 * Tells whether the focus came by a key. A panel that focuses itself when it appears, such as a terminal that is ready
 * at last, must not take the focus from another pane that is in use.
 */
export function useFocusCameByKey(): () => boolean {
  const pressedAt = useRef(-Infinity);
  useEffect(() => {
    const remember = () => (pressedAt.current = performance.now());
    document.addEventListener("keydown", remember, true);
    return () => document.removeEventListener("keydown", remember, true);
  }, []);
  return () => performance.now() - pressedAt.current < KEY_EFFECT_MS;
}

/**
 * Whether the focus that has come to an element by a key takes the pane along. On its way through the page the Tab key
 * leaves it alone: a pane in use has its message field take the focus, which Tab would never get past.
 */
export function shouldFocusPaneFromEventTarget(element: EventTarget): boolean {
  return element instanceof Element && element.matches("input, textarea, [contenteditable]");
}
