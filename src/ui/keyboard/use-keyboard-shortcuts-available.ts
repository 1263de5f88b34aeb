import { isNative } from "@/device/platform";
import { useIsCompactFormFactor } from "../use-compact-form-factor";

/** On a phone, and in a window as small as one, nobody is expected to have a keyboard. */
export function keyboardShortcutsAvailable(place: { isNative: boolean; isCompact: boolean }): boolean {
  return !place.isNative && !place.isCompact;
}

export function useKeyboardShortcutsAvailable(): boolean {
  return keyboardShortcutsAvailable({ isNative, isCompact: useIsCompactFormFactor() });
}
