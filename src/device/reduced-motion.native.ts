import { useEffect, useState } from "react";
import { AccessibilityInfo } from "react-native";
import { useReducedMotion } from "react-native-reanimated";

/** The person has asked the system for less motion, perhaps just now. */
export function usePrefersReducedMotion(): boolean {
  // Known at once, but as it was when the app started.
  const [isPreferred, setPreferred] = useState(useReducedMotion());
  useEffect(() => {
    const subscription = AccessibilityInfo.addEventListener("reduceMotionChanged", setPreferred);
    void AccessibilityInfo.isReduceMotionEnabled().then(setPreferred);
    return () => subscription.remove();
  }, []);
  return isPreferred;
}
