import { isOneCharacter, type TerminalKeyInput, type TerminalKeyModifiers } from "./terminal-keys";

export function hasPendingTerminalModifiers({ ctrl, shift, alt }: TerminalKeyModifiers): boolean {
  return ctrl || shift || alt;
}

interface PressedKey {
  key: string;
  ctrlKey: boolean;
  shiftKey: boolean;
  altKey: boolean;
  metaKey: boolean;
  isComposing: boolean;
}

const isModifierKey = (key: string) => ["Control", "Shift", "Alt", "Meta", "CapsLock"].includes(key);

/** A pressed key together with what is held on the virtual keyboard. Null where nothing is, or it is no key for it. */
export function joinPendingModifiers(pressed: PressedKey, held: TerminalKeyModifiers): TerminalKeyInput | null {
  const { key, ctrlKey, shiftKey, altKey, metaKey: meta } = pressed;
  // Keyboards on a screen do not say which key it was: then the text tells.
  const isUnknown = key === "Unidentified" || key === "Process" || pressed.isComposing;
  if (!hasPendingTerminalModifiers(held) || isUnknown || isModifierKey(key)) return null;
  return { key, ctrl: ctrlKey || held.ctrl, shift: shiftKey || held.shift, alt: altKey || held.alt, meta };
}

/** How keyboards on a screen write the keys that are no characters. */
const namedKeys = new Map([
  ["\r", "Enter"],
  ["\n", "Enter"],
  ["\t", "Tab"],
  ["\x7f", "Backspace"],
]);

type LatchedInput =
  | { mode: "key"; key: string; clearPendingModifiers: true }
  | { mode: "text"; clearPendingModifiers: boolean };

/**
 * What becomes of typed text while Ctrl, Shift or Alt of the virtual keyboard is held. One key goes together with them;
 * a word that the keyboard has completed stays a word and ends the holding; what the mouse reports leaves it alone.
 */
export function resolvePendingModifierDataInput({ data }: { data: string }): LatchedInput {
  const key = namedKeys.get(data) ?? data;
  // oxlint-disable-next-line no-control-regex
  if (namedKeys.has(data) || (isOneCharacter(data) && !/[\0-\x1f]/.test(data)))
    return { mode: "key", key, clearPendingModifiers: true };
  return { mode: "text", clearPendingModifiers: !data.startsWith("\x1b") };
}
