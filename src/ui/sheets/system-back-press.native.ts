/*
 * Passes on the hardware back button; a handler that returns true keeps the press.
 */
import { BackHandler } from "react-native";
import type { BackPressSource } from "./bottom-sheet-visibility";

export const systemBackPress: BackPressSource = {
  subscribe(handler) {
    const subscription = BackHandler.addEventListener("hardwareBackPress", handler);
    return () => subscription.remove();
  },
};
