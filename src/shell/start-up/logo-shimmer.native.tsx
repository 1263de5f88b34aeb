import { useEffect } from "react";
import { StyleSheet, View } from "react-native";
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from "react-native-reanimated";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { useUnistyles } from "react-native-unistyles";
import { MaskedView } from "@/ui/masked-view";
import { RuvakLogo } from "@/ui/ruvak-logo";
import { BAND_WIDTH, LOGO_BOX, SWEEP_MS } from "./logo-shimmer-box";

/** The logo, with a light that wanders over it. */
export function LogoShimmer() {
  const { foreground } = useUnistyles().theme.colors;
  const offset = useSharedValue(-BAND_WIDTH);
  useEffect(() => {
    const sweep = withTiming(LOGO_BOX + BAND_WIDTH, { duration: SWEEP_MS, easing: Easing.linear });
    offset.set(withRepeat(sweep, -1));
    return () => cancelAnimation(offset);
  }, [offset]);
  const wandering = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return (
    <MaskedView style={styles.box} maskElement={<RuvakLogo size={LOGO_BOX} color="#000000" />}>
      <View style={styles.box}>
        <RuvakLogo size={LOGO_BOX} color={foreground} />
        <Animated.View style={[styles.band, wandering]}>
          <Svg width="100%" height="100%" preserveAspectRatio="none">
            <Defs>
              <LinearGradient id="splashShimmer" x1="0" y1="0" x2="1" y2="0">
                <Stop offset="0" stopColor="#FFFFFF" stopOpacity="0" />
                <Stop offset="0.5" stopColor="#FFFFFF" stopOpacity="0.4" />
                <Stop offset="1" stopColor="#FFFFFF" stopOpacity="0" />
              </LinearGradient>
            </Defs>
            <Rect width="100%" height="100%" fill="url(#splashShimmer)" />
          </Svg>
        </Animated.View>
      </View>
    </MaskedView>
  );
}

const styles = StyleSheet.create({
  box: { width: LOGO_BOX, height: LOGO_BOX, overflow: "hidden" },
  band: { position: "absolute", top: 0, bottom: 0, width: BAND_WIDTH },
});
