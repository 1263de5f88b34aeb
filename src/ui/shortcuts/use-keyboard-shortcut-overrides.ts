/*
 * Gives a component the slice it selects from the app's one overrides store, and renders it again
 * when that slice changes.
 */
import { useStore } from "zustand";
import { getShortcutOverridesStore, type ShortcutOverridesStore } from "./shortcut-overrides-store";

export function useKeyboardShortcutOverrides<Slice>(select: (state: ShortcutOverridesStore) => Slice): Slice {
  return useStore(getShortcutOverridesStore(), select);
}
