import type { KeyDownEvent } from "react-native";
import { isWeb } from "@/device/platform";

/**
 * For a pressable that lies inside a larger one, as a row's menu does. In a page the row is a real button, inside which no
 * other may stand: so this one has no role there, and the browser would hand its keys on to the row.
 */
export function pressWithinButton(press: () => void): ((event: KeyDownEvent) => void) | undefined {
  if (!isWeb) return undefined;
  return (event) => {
    const { key } = event.nativeEvent;
    if (key !== "Enter" && key !== " ") return;
    event.preventDefault();
    // Enter presses whatever can be pressed, the space bar buttons alone.
    if (key === " ") press();
  };
}

/** A button's role on a phone, and none in a page. */
export const ROLE_WITHIN_BUTTON = "imagebutton";
