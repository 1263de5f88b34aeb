/*
 * Tells whether a key press is the find shortcut: Command+F on a Mac, Ctrl+F elsewhere, with no
 * other modifier.
 */
import { getShortcutOs } from "../keyboard/shortcut-os";

export function isFindShortcut(
  event: { key: string; metaKey: boolean; ctrlKey: boolean; shiftKey: boolean; altKey: boolean },
  { isMac }: { isMac: boolean },
): boolean {
  const isHeld = isMac ? event.metaKey && !event.ctrlKey : event.ctrlKey && !event.metaKey;
  // With Caps Lock on, the key is "F".
  return isHeld && !event.shiftKey && !event.altKey && event.key.toLowerCase() === "f";
}

export function findShortcutPlatform(): { isMac: boolean } {
  return { isMac: getShortcutOs() === "mac" };
}
