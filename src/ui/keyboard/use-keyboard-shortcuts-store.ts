/*
 * Subscribes a component to the app's one store, through the slice it selects.
 */
import { useStore } from "zustand";
import { keyboardShortcutsStore, type KeyboardShortcutsStore } from "./keyboard-shortcuts-store";

export function useKeyboardShortcutsStore<Slice>(select: (state: KeyboardShortcutsStore) => Slice): Slice {
  return useStore(keyboardShortcutsStore, select);
}
