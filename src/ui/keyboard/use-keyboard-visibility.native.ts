import { useSyncExternalStore } from "react";
import { KeyboardController, KeyboardEvents } from "react-native-keyboard-controller";

function subscribe(onChange: () => void) {
  const subscriptions = [
    KeyboardEvents.addListener("keyboardWillShow", onChange),
    KeyboardEvents.addListener("keyboardDidHide", onChange),
  ];
  return () => subscriptions.forEach((subscription) => subscription.remove());
}

/** True from the moment the keyboard starts to come until it has gone; always false while not enabled. */
export function useKeyboardVisibility(enabled = true): boolean {
  return useSyncExternalStore(subscribe, () => enabled && KeyboardController.isVisible());
}
