import { useEffect, useId, useState } from "react";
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
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { MaskedView } from "@/ui/masked-view";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import type { LabelShimmerProps } from "./label-shimmer-props";
import { getShimmerPeakWidth } from "./shimmer-metrics";

/** A light that wanders over the texts that lie below it. */
export function LabelShimmer({ seconds, renderTexts }: LabelShimmerProps) {
  const [width, setWidth] = useState(0);
  return (
    <View
      pointerEvents="none"
      importantForAccessibility="no-hide-descendants"
      accessibilityElementsHidden
      style={styles.overlay}
      onLayout={({ nativeEvent: { layout } }) =>
        setWidth((before) => (Math.abs(before - layout.width) > 0.5 ? layout.width : before))
      }
    >
      {width > 0 && (
        <MaskedView style={styles.overlay} maskElement={<View style={styles.texts}>{renderTexts("#000000")}</View>}>
          <WanderingLight seconds={seconds} rowWidth={width} />
        </MaskedView>
      )}
    </View>
  );
}

function WanderingLight({ seconds, rowWidth }: { seconds: number; rowWidth: number }) {
  const { foreground } = useUnistyles().theme.colors;
  const isPanelActive = useRetainedPanelActive();
  const isStill = useReducedMotion() || !isPanelActive;
  const gradientId = useId();
  const width = getShimmerPeakWidth(rowWidth);
  const offset = useSharedValue(-width);
  useEffect(() => {
    offset.set(-width);
    if (isStill) return;
    offset.set(withRepeat(withTiming(rowWidth + width, { duration: seconds * 1000, easing: Easing.linear }), -1));
    return () => cancelAnimation(offset);
  }, [offset, isStill, rowWidth, seconds, width]);
  const wandering = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return (
    <Animated.View style={[light, { width }, wandering]}>
      <Svg width="100%" height="100%" preserveAspectRatio="none">
        <Defs>
          <LinearGradient id={gradientId} x1="0" y1="0" x2="1" y2="0">
            <Stop offset="0" stopColor={foreground} stopOpacity="0" />
            <Stop offset="0.5" stopColor={foreground} stopOpacity="1" />
            <Stop offset="1" stopColor={foreground} stopOpacity="0" />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${gradientId})`} />
      </Svg>
    </Animated.View>
  );
}

const light = { position: "absolute", top: 0, bottom: 0 } as const;

const styles = StyleSheet.create(({ spacing }) => ({
  overlay: { position: "absolute", top: 0, bottom: 0, left: 0, right: 0, overflow: "hidden" },
  texts: { flex: 1, flexDirection: "row", gap: spacing[2] },
}));
