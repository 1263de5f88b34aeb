import { useSyncExternalStore } from "react";
import { Dimensions } from "react-native";
import { COMPACT_FORM_FACTOR_WIDTH } from "./layout";

function subscribe(onChange: () => void) {
  const subscription = Dimensions.addEventListener("change", onChange);
  return () => subscription.remove();
}

/** True in a narrow window: a phone, or a small browser window. What draws takes the hook. */
export function isCompactFormFactor(): boolean {
  return Dimensions.get("window").width < COMPACT_FORM_FACTOR_WIDTH;
}

export function useIsCompactFormFactor(): boolean {
  return useSyncExternalStore(subscribe, isCompactFormFactor);
}
