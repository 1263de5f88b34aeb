/*
 * Draws the shared floating look with reanimated's fades; a missing or zero fadeMs leaves both
 * out, and frameStyle comes last so that it wins over the other styles.
 */
import Animated, { FadeIn, FadeOut } from "react-native-reanimated";
import { floatingLook } from "./floating-look";
import type { FloatingSurfaceProps } from "./floating-surface-props";

/** A raised surface that may fade in and out. */
export function FloatingSurface({ style, frameStyle, fadeMs, ...view }: FloatingSurfaceProps) {
  return (
    <Animated.View
      {...view}
      entering={fadeMs ? FadeIn.duration(fadeMs) : undefined}
      exiting={fadeMs ? FadeOut.duration(fadeMs) : undefined}
      style={[floatingLook.surface, style, frameStyle]}
    />
  );
}
