import type { TerminalInputModeState } from "./terminal-input-modes";

export interface TerminalKeyModifiers {
  ctrl: boolean;
  shift: boolean;
  alt: boolean;
}

export const EMPTY_TERMINAL_KEY_MODIFIERS: TerminalKeyModifiers = { ctrl: false, shift: false, alt: false };

/** A key by the name that browsers give it: "ArrowUp", "Enter", "a". */
export interface TerminalKeyInput extends TerminalKeyModifiers {
  key: string;
  meta: boolean;
}

/** Hands over what the key sends; nothing for a key that programs do not know. */
export function dispatchTerminalKeyInput({
  keyInput,
  inputMode,
  sendData,
}: {
  keyInput: TerminalKeyInput;
  inputMode: TerminalInputModeState;
  sendData: (data: string) => void;
}): void {
  const data = encodeTerminalKey(keyInput, inputMode);
  if (data) sendData(data);
}

const escape = "\x1b";
/** Keys whose sequence ends in a letter, as do those of the first function keys. */
const cursorKeys = new Map([
  ["ArrowUp", "A"],
  ["ArrowDown", "B"],
  ["ArrowRight", "C"],
  ["ArrowLeft", "D"],
  ["End", "F"],
  ["Home", "H"],
]);
const firstFunctionKeys = new Map([
  ["F1", "P"],
  ["F2", "Q"],
  ["F3", "R"],
  ["F4", "S"],
]);
const numberedKeys = new Map([
  ["Insert", 2],
  ["Delete", 3],
  ["PageUp", 5],
  ["PageDown", 6],
  ["F5", 15],
  ["F6", 17],
  ["F7", 18],
  ["F8", 19],
  ["F9", 20],
  ["F10", 21],
  ["F11", 23],
  ["F12", 24],
]);

function encodeTerminalKey({ key, ctrl, shift, alt, meta }: TerminalKeyInput, mode: TerminalInputModeState): string {
  const modifiers = 1 + Number(shift) + 2 * Number(alt) + 4 * Number(ctrl) + 8 * Number(meta);
  const letter = cursorKeys.get(key) ?? firstFunctionKeys.get(key);
  if (letter) {
    if (modifiers > 1) return `${escape}[1;${modifiers}${letter}`;
    return `${escape}${mode.applicationCursorKeys || firstFunctionKeys.has(key) ? "O" : "["}${letter}`;
  }
  const number = numberedKeys.get(key);
  if (number) return `${escape}[${number}${modifiers > 1 ? `;${modifiers}` : ""}~`;
  if (key === "Tab" && shift) return `${escape}[Z`;
  const typed = encodeTypedKey(key, ctrl, shift);
  return alt && typed ? escape + typed : typed;
}

function encodeTypedKey(key: string, ctrl: boolean, shift: boolean): string {
  if (key === "Enter") return "\r";
  if (key === "Tab") return "\t";
  if (key === "Escape") return escape;
  if (key === "Backspace") return ctrl ? "\b" : "\x7f";
  if (!isOneCharacter(key)) return "";
  if (!ctrl) return shift ? key.toUpperCase() : key;
  return encodeWithCtrl(key);
}

/** Names of keys are longer. */
export const isOneCharacter = (text: string) => /^.$/su.test(text);

/** Control characters lie 64 below the capital letters. A few keys without one stand for their neighbours. */
function encodeWithCtrl(key: string): string {
  if (key === " ") return "\0";
  if (key === "?") return "\x7f";
  if (key === "/") return "\x1f";
  // Only these: other letters may become one of them as capitals, such as ß.
  return /^[@-_a-z]$/.test(key) ? String.fromCharCode(key.toUpperCase().charCodeAt(0) - 64) : key;
}
