import { useEffect } from "react";
import { isImeComposingKeyboardEvent } from "../keyboard/is-ime-composing";
import { hasActiveWebOverlay } from "../overlays/overlay-stack";
import { findShortcutPlatform, isFindShortcut } from "./find-shortcut";

/** While active, the find shortcut opens the pane's own find bar. `open` answers false when there is none. */
export function useFindShortcut(active: boolean, open: () => boolean): void {
  useEffect(() => {
    if (!active) return;
    function handleKey(event: KeyboardEvent): void {
      if (event.defaultPrevented || !isFindShortcut(event, findShortcutPlatform())) return;
      if (hasActiveWebOverlay() || isImeComposingKeyboardEvent(event)) return;
      if (open()) event.preventDefault();
    }
    document.addEventListener("keydown", handleKey);
    return () => document.removeEventListener("keydown", handleKey);
  }, [active, open]);
}
