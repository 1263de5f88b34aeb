import { useRef } from "react";

/**
 * For a control that can come to do something else while it is pressed: a press counts only for what stood there when it
 * began. `meaning` says what that is.
 */
export function useSteadyPress(meaning: string, act: () => void): { onPressIn: () => void; onPress: () => void } {
  const begunAs = useRef<string>(undefined);
  return {
    onPressIn: () => {
      begunAs.current = meaning;
    },
    onPress: () => {
      // Keys and screen readers press without a beginning.
      const isSame = (begunAs.current ?? meaning) === meaning;
      begunAs.current = undefined;
      if (isSame) act();
    },
  };
}
