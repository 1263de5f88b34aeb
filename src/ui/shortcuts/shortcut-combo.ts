import type { ShortcutDisplayChord, ShortcutKeys } from "../keyboard/format-shortcut";

/** What counts of a pressed key. The page's own events fit. */
export interface ShortcutKeyEvent {
  key: string;
  code: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  repeat: boolean;
}

/** Keys to press together. A modifier that is not named must be up. */
export interface ShortcutChordStep {
  meta: boolean;
  ctrl: boolean;
  alt: boolean;
  shift: boolean;
  /** What the key says, in lower case. Without it only its place counts. */
  key?: string;
  /** Where the key lies on an American keyboard. "Digit": any from 1 to 9. Empty for a character that has no key there. */
  code: string;
  /** What the key says together with Shift. */
  shiftedKey?: string;
  /** A punctuation key, which other keyboards label otherwise: its place may count. */
  codeFallback?: true;
  /** False: holding the key down counts once. */
  repeat?: false;
}

/** Each place for punctuation on an American keyboard, with what it says alone and with Shift. */
const punctuation: readonly (readonly [code: string, key: string, shiftedKey: string])[] = [
  ["Backquote", "`", "~"],
  ["Minus", "-", "_"],
  ["Equal", "=", "+"],
  ["BracketLeft", "[", "{"],
  ["BracketRight", "]", "}"],
  ["Backslash", "\\", "|"],
  ["Semicolon", ";", ":"],
  ["Quote", "'", '"'],
  ["Comma", ",", "<"],
  ["Period", ".", ">"],
  ["Slash", "/", "?"],
];

const namedKey =
  /^(?:Enter|Tab|Escape|Backspace|Delete|Insert|Home|End|Page(?:Up|Down)|Arrow(?:Left|Right|Up|Down)|F\d\d?)$/;

const modifierNames = ["Cmd", "Ctrl", "Alt", "Shift"];

const displayKeys = new Map([
  ["Cmd", "meta"],
  ["Ctrl", "ctrl"],
  ["Alt", "alt"],
  ["Shift", "shift"],
  ["Digit", "1-9"],
  ["Escape", "Esc"],
  ["ArrowLeft", "Left"],
  ["ArrowRight", "Right"],
  ["ArrowUp", "Up"],
  ["ArrowDown", "Down"],
]);

const modifierCodes = new Set(["Shift", "Control", "Alt", "Meta"].flatMap((key) => [`${key}Left`, `${key}Right`]));

export function isModifierKeyCode(code: string): boolean {
  return modifierCodes.has(code);
}

/** The names in "Ctrl+Shift+K"; the last plus of "Ctrl++" is a key. */
const splitCombo = (combo: string) => combo.split(/\+(?=.)/);

function parseKey(name: string): Pick<ShortcutChordStep, "key" | "code" | "shiftedKey" | "codeFallback"> {
  if (name === "Digit" || name === "Space") return { code: name };
  if (/^\d$/.test(name)) return { code: `Digit${name}` };
  if (/^[a-z]$/i.test(name)) return { key: name.toLowerCase(), code: `Key${name.toUpperCase()}` };
  if (namedKey.test(name)) return { key: name.toLowerCase(), code: name };
  if (!/^[!-~]$/.test(name)) throw new Error(`No shortcut has the key "${name}"`);
  const [code = "", key, shiftedKey] = punctuation.find((place) => place.includes(name)) ?? [];
  return name === key ? { key, code, shiftedKey, codeFallback: true } : { key: name, code };
}

/**
 * Reads a shortcut such as "Cmd+Shift+K", or several to press one after the other: "Ctrl+K Ctrl+S". The empty text has
 * no steps. Throws when it cannot be read.
 */
export function parseChordString(chord: string): ShortcutChordStep[] {
  if (!chord) return [];
  return chord.split(" ").map((combo) => {
    const held = splitCombo(combo);
    const key = parseKey(held.pop()!);
    if (!held.every((name) => modifierNames.includes(name))) throw new Error(`"${combo}" is no shortcut`);
    return {
      meta: held.includes("Cmd"),
      ctrl: held.includes("Ctrl"),
      alt: held.includes("Alt"),
      shift: held.includes("Shift"),
      ...key,
    };
  });
}

/**
 * The digit on the key, whatever it writes: a French keyboard has "é" there, and Option makes "£" of the 3. The number
 * pad has digits only while it writes them.
 */
export function getPressedDigit({ code, key }: ShortcutKeyEvent): string | null {
  const digit = code.startsWith("Digit") ? code.slice("Digit".length) : key;
  return /^\d$/.test(digit) ? digit : null;
}

function nameKey(event: ShortcutKeyEvent): string | null {
  const { key, code, shiftKey } = event;
  const digit = getPressedDigit(event);
  if (digit) return digit;
  if (code === "Space") return code;
  if (namedKey.test(key)) return key;
  const [, plain, shifted] = punctuation.find(([place]) => place === code) ?? [];
  if (/^[!-~]$/.test(key) && !(shiftKey && key === shifted)) return key.toUpperCase();
  // Another alphabet, or a character that Option has changed: the place has a name that holds in any language.
  return plain ?? /^Key([A-Z])$/.exec(code)?.[1] ?? null;
}

/** "Ctrl+Shift" while these are held, null without any. */
export function heldModifiersFromEvent({ metaKey, ctrlKey, altKey, shiftKey }: ShortcutKeyEvent): string | null {
  const held = [metaKey && "Cmd", ctrlKey && "Ctrl", altKey && "Alt", shiftKey && "Shift"];
  return held.filter(Boolean).join("+") || null;
}

/** Writes what was pressed so that `parseChordString` reads it. Null for modifiers alone, and keys without a name. */
export function keyboardEventToComboString(event: ShortcutKeyEvent): string | null {
  const key = isModifierKeyCode(event.code) ? null : nameKey(event);
  return key && [heldModifiersFromEvent(event), key].filter(Boolean).join("+");
}

/** One step, or modifiers alone, as keys to show. */
export function comboStringToShortcutKeys(combo: string): ShortcutKeys {
  const names = splitCombo(combo);
  // "?" can't be typed without Shift, so Shift is left out.
  const saysShift = punctuation.some(([, , shifted]) => shifted === names.at(-1));
  return names.filter((name) => !(saysShift && name === "Shift")).map((name) => displayKeys.get(name) ?? name);
}

export function chordStringToShortcutKeys(chord: string): ShortcutDisplayChord {
  return chord.split(" ").map(comboStringToShortcutKeys);
}
