import { AccessibilityInfo } from "react-native";

/** Has a screen reader say a text that need not be on screen. It waits until the reader has finished its sentence. */
export function announce(text: string): void {
  AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true });
}
