import { AccessibilityInfo } from "react-native";

/** Has a screen reader say something that nobody has to look at. It waits until the reader has finished its sentence. */
export function announce(text: string): void {
  AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true });
}
