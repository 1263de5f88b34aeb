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
 * Whether the pane comes into use when a key has brought the focus to this element. Only a text field does that: the
 * message field of a pane that comes into use takes the focus, so the Tab key would never get past it.
 */
export function shouldFocusPaneFromEventTarget(element: EventTarget): boolean {
  return element instanceof Element && element.matches("input, textarea, [contenteditable]");
}
