import { useFocusEffect } from "expo-router";
import { useCallback, useEffect, useState } from "react";
import { getDesktopHost } from "@/device/desktop-bridge";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { captureKey, type ShortcutCapture } from "./shortcut-capture";

/** Records keys for one action at a time. Meanwhile no key does anything else, and the window's menu rests too. */
export function useShortcutCapture() {
  const [capture, setCapture] = useState<ShortcutCapture | null>(null);
  const isCapturing = capture !== null;

  useEffect(() => {
    if (!isCapturing) return;
    function handleKeyDown(event: KeyboardEvent) {
      event.preventDefault();
      event.stopPropagation();
      // A key that is held down is one step.
      if (!event.repeat) setCapture((current) => current && captureKey(current, event));
    }
    const report = (isOn: boolean) => {
      keyboardShortcutsStore.getState().setCapturingShortcut(isOn);
      getDesktopHost()?.menu?.setCapturingShortcut?.(isOn);
    };
    report(true);
    window.addEventListener("keydown", handleKeyDown, true);
    return () => {
      window.removeEventListener("keydown", handleKeyDown, true);
      report(false);
    };
  }, [isCapturing]);

  // In a narrow window the page stays below the next one.
  useFocusEffect(useCallback(() => () => setCapture(null), []));

  return {
    capture,
    start: (bindingId: string) => setCapture({ bindingId, combos: [], heldModifiers: null }),
    cancel: () => setCapture(null),
  };
}
