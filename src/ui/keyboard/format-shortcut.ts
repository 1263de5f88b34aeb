/**
 * Keys that are pressed together: "mod" (Command on Apple's keyboards, Ctrl on others), "shift", "alt", "ctrl", "meta",
 * and any other by its name, such as "K", "Enter" or "1-9".
 */
export type ShortcutKeys = readonly string[];

/** Keys to press one after the other. Most shortcuts have one step. */
export type ShortcutDisplayChord = readonly ShortcutKeys[];

export type ShortcutOs = "mac" | "non-mac";

/** In Apple's order. */
const macModifiers = new Map([
  ["ctrl", "⌃"],
  ["alt", "⌥"],
  ["shift", "⇧"],
  ["mod", "⌘"],
  ["meta", "⌘"],
]);
const modifierWords = new Map([
  ["mod", "Ctrl"],
  ["shift", "Shift"],
  ["alt", "Alt"],
  ["ctrl", "Ctrl"],
  ["meta", "Win"],
]);
const keyGlyphs = new Map([
  ["Backspace", "⌫"],
  ["Enter", "⏎"],
  ["Space", "␣"],
  ["Left", "←"],
  ["Right", "→"],
  ["Up", "↑"],
  ["Down", "↓"],
]);

/** Writes keys as people know them from their system. */
export function formatShortcut(keys: ShortcutKeys, os: ShortcutOs): string {
  if (os === "non-mac") {
    const words = keys.map((key) => modifierWords.get(key) ?? formatKey(key));
    return words.filter(Boolean).join("+");
  }
  const modifiers = [...macModifiers].filter(([name]) => keys.includes(name)).map(([, glyph]) => glyph);
  return [...modifiers, ...keys.filter((key) => !macModifiers.has(key)).map(formatKey)].join("");
}

function formatKey(key: string): string {
  return keyGlyphs.get(key) ?? (key.length === 1 ? key.toUpperCase() : key);
}

/** The steps to draw: those of `chord`, or `keys` as the only one. Null when there is nothing to press. */
export function normalizeDisplayChord(
  chord: ShortcutDisplayChord | null | undefined,
  keys: ShortcutKeys | null | undefined,
): ShortcutDisplayChord | null {
  const steps = chord ?? (keys ? [keys] : []);
  return steps.length > 0 && steps.every((step) => step.length > 0) ? steps : null;
}
