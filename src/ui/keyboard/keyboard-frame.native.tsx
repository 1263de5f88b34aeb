/*
 * Follows the keyboard once in the provider and shares the result through a context, so that many
 * readers need only one set of keyboard handlers. The handlers run as worklets and write to a
 * shared value, so a moving keyboard causes no render.
 */
import { createContext, use, useMemo, type ReactNode } from "react";
import { useKeyboardHandler, useReanimatedKeyboardAnimation } from "react-native-keyboard-controller";
import { useDerivedValue, useSharedValue } from "react-native-reanimated";
import type { KeyboardFrame } from "./keyboard-frame-values";

const KeyboardFrameContext = createContext<KeyboardFrame | null>(null);

/** Follows the keyboard for everything below. Stands inside the keyboard controller's own provider. */
export function KeyboardShiftProvider({ children }: { children: ReactNode }) {
  const animation = useReanimatedKeyboardAnimation();
  // An open keyboard has a negative height in the library; readers get a positive one.
  const height = useDerivedValue(() => -animation.height.get());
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
  // The shared values stay the same objects, and so does the frame, which spares its readers a
  // render whenever the provider renders.
  const frame = useMemo(() => ({ height, isMoving }), [height, isMoving]);
  return <KeyboardFrameContext value={frame}>{children}</KeyboardFrameContext>;
}

export function useKeyboardFrame(): KeyboardFrame {
  const frame = use(KeyboardFrameContext);
  if (!frame) throw new Error("useKeyboardShift must be used within KeyboardShiftProvider");
  return frame;
}
