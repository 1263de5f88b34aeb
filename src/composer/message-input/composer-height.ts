import { useWindowDimensions } from "react-native";
import { isWeb } from "@/device/platform";

const MIN_HEIGHT = isWeb ? 46 : 30;
const LEAST_MAX_HEIGHT = 160;

/** Half of the window, so that some of the conversation stays in sight. */
function resolveMaxInputHeight(windowHeight: number): number {
  if (!Number.isFinite(windowHeight) || windowHeight <= 0) return LEAST_MAX_HEIGHT;
  return Math.max(LEAST_MAX_HEIGHT, Math.floor(windowHeight * 0.5));
}

/** Between these the field is as tall as its text; beyond, the text scrolls in it. */
export function useComposerHeight() {
  const { height } = useWindowDimensions();
  return { minHeight: MIN_HEIGHT, maxHeight: resolveMaxInputHeight(height) };
}
