/*
 * Fades or shifts a native view by the strip's position, through an animated style that needs no
 * React render per frame.
 */
import Animated, { useAnimatedStyle } from "react-native-reanimated";
import { useMobilePanelsRuntime } from "./mobile-panels-provider";
import type { MovedViewProps } from "./moved-view-props";

/** Follows the strip of panels without being drawn anew. */
export function MovedView({ getLook, style, ...view }: MovedViewProps) {
  const { strip, windowWidth } = useMobilePanelsRuntime();
  const moved = useAnimatedStyle(() => {
    const look = getLook(strip.position.get(), windowWidth);
    // React Native takes a shift only as an entry of transform, while opacity is a style itself.
    return "opacity" in look ? look : { transform: [look] };
  }, [strip, getLook, windowWidth]);
  return <Animated.View {...view} style={[style, moved]} />;
}
