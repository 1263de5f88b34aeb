import { useLayoutEffect, useRef, type RefObject } from "react";

/** A keyboard on the screen may tell of no keys. */
const signs = ["keydown", "input", "pointerdown"];

/** True from when a screen appears until the person types or presses something. */
export function useUntouchedScreen(isShown: boolean): RefObject<boolean> {
  const isUntouched = useRef(true);
  useLayoutEffect(() => {
    isUntouched.current = true;
    if (!isShown) return;
    const shownAt = performance.now();
    // The key that has led here may still be on its way through the page.
    const notice = ({ timeStamp }: Event) => {
      if (timeStamp > shownAt) isUntouched.current = false;
    };
    for (const sign of signs) window.addEventListener(sign, notice, true);
    return () => signs.forEach((sign) => window.removeEventListener(sign, notice, true));
  }, [isShown]);
  return isUntouched;
}
