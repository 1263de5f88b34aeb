/*
 * Checks that modifiers get a fixed order on a Mac but keep the given one elsewhere, and that
 * unknown names, even "constructor", come out unchanged.
 */
import { expect, test } from "vitest";
import { formatShortcut } from "./format-shortcut";

test.each([
  ["mod shift k", "⇧⌘K", "Ctrl+Shift+K"],
  ["shift mod Enter", "⇧⌘⏎", "Shift+Ctrl+⏎"],
  ["meta alt ctrl 1-9", "⌃⌥⌘1-9", "Win+Alt+Ctrl+1-9"],
  ["mod meta Left", "⌘⌘←", "Ctrl+Win+←"],
  ["Esc", "Esc", "Esc"],
  ["constructor", "constructor", "constructor"],
])("%s is written %s on a Mac and %s elsewhere", (keys, mac, others) => {
  expect(formatShortcut(keys.split(" "), "mac")).toBe(mac);
  expect(formatShortcut(keys.split(" "), "non-mac")).toBe(others);
});
