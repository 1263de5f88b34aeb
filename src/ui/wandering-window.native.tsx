import { useEffect, type ReactNode } from "react";
import { View } from "react-native";
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withRepeat,
  withTiming,
} from "react-native-reanimated";
import { StyleSheet } from "react-native-unistyles";
import { useRetainedPanelActive } from "./retained-panel";

interface Props {
  /** Of what is drawn, which stands where the same stands in its usual colour. */
  width: number;
  /** Of the light. */
  peakWidth: number;
  seconds: number;
  /** In its brightest colour. */
  children: ReactNode;
}

/** Shows its children through a window that wanders over them, fainter towards its edges: like a light on what lies below. */
export function WanderingWindow({ width, peakWidth, seconds, children }: Props) {
  const isPanelActive = useRetainedPanelActive();
  const isStill = useReducedMotion() || !isPanelActive;
  const offset = useSharedValue(-peakWidth);
  useEffect(() => {
    offset.set(-peakWidth);
    if (isStill) return;
    offset.set(withRepeat(withTiming(width, { duration: seconds * 1000, easing: Easing.linear }), -1));
    return () => cancelAnimation(offset);
  }, [offset, isStill, width, peakWidth, seconds]);
  const wandering = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  const staying = useAnimatedStyle(() => ({ transform: [{ translateX: -offset.get() }] }));
  return [0, 0.2, 0.35].map((inset) => {
    const left = peakWidth * inset;
    return (
      <Animated.View key={inset} style={[styles.window, { left, width: peakWidth - 2 * left }, wandering]}>
        <Animated.View style={staying}>
          <View style={{ width, marginLeft: -left }}>{children}</View>
        </Animated.View>
      </Animated.View>
    );
  });
}

const styles = StyleSheet.create({
  window: { position: "absolute", top: 0, bottom: 0, overflow: "hidden", opacity: 0.45 },
});
