import {
  heldModifiersFromEvent,
  keyboardEventToComboString,
  type ShortcutKeyEvent,
} from "@/ui/shortcuts/shortcut-combo";

/** The recording of new keys for an action. */
export interface ShortcutCapture {
  bindingId: string;
  /** What was pressed until now, step by step. */
  combos: readonly string[];
  /** Modifiers that wait for their key. They stay until the next key, also when they are let go. */
  heldModifiers: string | null;
}

/** Every key is recorded like any other, except that Backspace alone takes the last step back. */
export function captureKey(capture: ShortcutCapture, event: ShortcutKeyEvent): ShortcutCapture {
  const { combos } = capture;
  const held = heldModifiersFromEvent(event);
  if (event.code === "Backspace" && !held) return { ...capture, combos: combos.slice(0, -1), heldModifiers: null };
  const combo = keyboardEventToComboString(event);
  if (combo === null) return { ...capture, heldModifiers: held };
  return { ...capture, combos: [...combos, combo], heldModifiers: null };
}
