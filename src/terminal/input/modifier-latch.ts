import { isOneCharacter, type TerminalKeyModifiers } from "./terminal-keys";

export function hasPendingTerminalModifiers({ ctrl, shift, alt }: TerminalKeyModifiers): boolean {
  return ctrl || shift || alt;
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
