import { useRef } from "react";

/** A browser tells of a finger's press a moment after the finger has left. */
const LATEST_PRESS_MS = 500;

/**
 * For a control that can come to do something else while it is pressed: a press counts only for what stood there when it
 * began. `meaning` says what that is.
 */
export function useSteadyPress(meaning: string, act: () => void) {
  const begun = useRef<{ as: string; endedAt?: number }>(undefined);
  return {
    onPressIn: () => {
      begun.current = { as: meaning };
    },
    onPressOut: () => {
      if (begun.current) begun.current.endedAt = Date.now();
    },
    onPress: () => {
      const { as, endedAt = Infinity } = begun.current ?? { as: meaning };
      begun.current = undefined;
      // Keys and screen readers press without a beginning: an older one is of a pointer that has left the control.
      if (as === meaning || Date.now() - endedAt > LATEST_PRESS_MS) act();
    },
  };
}
