import { useRef } from "react";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { CommandCenterFrame } from "./command-center-frame";
import type { KeyHandler } from "./command-center-keys";
import { CommandCenterSearch } from "./command-center-search";
import { useResultsAhead } from "./lazy-results";
import { useFocusAfterCommandCenter } from "./use-focus-after-command-center";

const close = () => keyboardShortcutsStore.getState().setCommandCenterOpen(false);

/**
 * Finds whatever a person can go to or do, from anywhere in the app. While it is closed it only waits for the word to
 * open: everything else is there with its content alone.
 */
export function CommandCenter() {
  const isOpen = useKeyboardShortcutsStore((state) => state.commandCenterOpen);
  const keys = useRef<KeyHandler>(null);
  useResultsAhead();
  useFocusAfterCommandCenter(isOpen);
  return (
    <CommandCenterFrame visible={isOpen} onClose={close} onKey={(name) => keys.current?.(name) ?? false}>
      <CommandCenterSearch keys={keys} />
    </CommandCenterFrame>
  );
}
