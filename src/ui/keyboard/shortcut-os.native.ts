/*
 * Answers "non-mac" on every native platform, without asking the device.
 */
import type { ShortcutOs } from "./format-shortcut";

export function getShortcutOs(): ShortcutOs {
  return "non-mac";
}
