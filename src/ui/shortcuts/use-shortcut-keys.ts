import { useMemo } from "react";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import type { ShortcutDisplayChord } from "../keyboard/format-shortcut";
import { getShortcutOs } from "../keyboard/shortcut-os";
import type { ShortcutPlatform } from "./resolve-keyboard-shortcut";
import { resolveShortcutKeysForAction } from "./shortcut-help";
import { useKeyboardShortcutOverrides } from "./use-keyboard-shortcut-overrides";

/** Whose shortcuts count here. It never changes while the app runs. */
export function getShortcutPlatform(): ShortcutPlatform {
  return { isMac: getShortcutOs() === "mac", isDesktop: isDesktopShellRuntime() };
}

/** The keys in force for a row of the list of shortcuts, to show beside what they do. Null when there are none. */
export function useShortcutKeys(helpId: string | null): ShortcutDisplayChord | null {
  const overrides = useKeyboardShortcutOverrides((state) => state.overrides);
  return useMemo(
    () => (helpId === null ? null : resolveShortcutKeysForAction(helpId, overrides, getShortcutPlatform())),
    [helpId, overrides],
  );
}
