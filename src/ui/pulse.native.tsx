import { useEffect, type ReactNode } from "react";
import Animated, {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from "react-native-reanimated";
import { usePrefersReducedMotion } from "@/device/reduced-motion";

/** Lets what stands in for something fade to and fro, so that it is not taken for the thing itself. */
export function Pulse({ children }: { children: ReactNode }) {
  const prefersReducedMotion = usePrefersReducedMotion();
  const opacity = useSharedValue(0.4);
  useEffect(() => {
    if (!prefersReducedMotion) opacity.set(withRepeat(withTiming(0.8, { duration: 1000 }), -1, true));
    return () => cancelAnimation(opacity);
  }, [opacity, prefersReducedMotion]);
  const look = useAnimatedStyle(() => ({ opacity: opacity.get() }), []);
  return <Animated.View style={look}>{children}</Animated.View>;
}
