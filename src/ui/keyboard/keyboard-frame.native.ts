/*
 * Reads the keyboard's animation and keeps a flag that is true between the start and the end of a
 * movement. Each use of the hook sets up its own values.
 */
import { useKeyboardHandler, useReanimatedKeyboardAnimation } from "react-native-keyboard-controller";
import { useDerivedValue, useSharedValue } from "react-native-reanimated";
import type { KeyboardFrame } from "./keyboard-shift";

/** The keyboard's height and motion, frame by frame. */
export function useKeyboardFrame(): KeyboardFrame {
  const { height } = useReanimatedKeyboardAnimation();
  const isMoving = useSharedValue(false);
  useKeyboardHandler(
    {
      onStart: () => {
        "worklet";
        isMoving.set(true);
      },
      onEnd: () => {
        "worklet";
        isMoving.set(false);
      },
    },
    [],
  );
  // The library counts the height downwards from zero, so -300 becomes 300.
  return { height: useDerivedValue(() => -height.get()), isMoving };
}
