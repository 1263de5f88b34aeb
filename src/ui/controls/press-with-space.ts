import type { KeyDownEvent } from "react-native";
import { isWeb } from "@/device/platform";

/** For a Pressable that is no button: a page presses buttons with the space bar, and nothing else. */
export function pressWithSpace(press: () => void): ((event: KeyDownEvent) => void) | undefined {
  if (!isWeb) return undefined;
  return (event) => {
    if (event.nativeEvent.key !== " ") return;
    event.preventDefault();
    // Held down, it would go on to press what has got the focus by then.
    if (!("repeat" in event.nativeEvent && event.nativeEvent.repeat)) press();
  };
}
