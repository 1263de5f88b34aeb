import { useEffect } from "react";
import { useSharedValue } from "react-native-reanimated";
import type { KeyboardFrame } from "./keyboard-shift";

/** A phone's browser draws the keyboard over the page and tells only how much of the page is left in sight. */
export function useKeyboardFrame(): KeyboardFrame {
  const height = useSharedValue(0);
  const isMoving = useSharedValue(false);
  useEffect(() => {
    const { visualViewport } = window;
    if (!visualViewport) return;
    const measure = () => {
      const isZoomed = visualViewport.scale > 1;
      const covered = window.innerHeight - visualViewport.height - visualViewport.offsetTop;
      height.set(isZoomed ? 0 : Math.max(0, Math.round(covered)));
    };
    visualViewport.addEventListener("resize", measure);
    visualViewport.addEventListener("scroll", measure);
    return () => {
      visualViewport.removeEventListener("resize", measure);
      visualViewport.removeEventListener("scroll", measure);
    };
  }, [height]);
  return { height, isMoving };
}
