import { isNative } from "@/device/platform";
import { useIsCompactFormFactor } from "../use-compact-form-factor";

/** A phone, and a window as small as one, is taken to have no keyboard. */
export function keyboardShortcutsAvailable(place: { isNative: boolean; isCompact: boolean }): boolean {
  return !place.isNative && !place.isCompact;
}

export function useKeyboardShortcutsAvailable(): boolean {
  return keyboardShortcutsAvailable({ isNative, isCompact: useIsCompactFormFactor() });
}
