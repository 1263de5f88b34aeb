/*
 * Draws a switch's track and moves its thumb with Reanimated. One shared value runs between 0 for
 * off and 1 for on, and both animated styles are computed from it, so colours and position stay in
 * step.
 */
import { useEffect } from "react";
import Animated, {
  Easing,
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from "react-native-reanimated";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { switchGeometry } from "./control-geometry";
import { thumbShape, trackShape, TRAVEL_MS } from "./switch-track-styles";

const timing = { duration: TRAVEL_MS, easing: Easing.inOut(Easing.ease) };

/** Where the thumb of a switch runs. */
export function SwitchTrack({ on }: { on: boolean }) {
  const { colors } = useUnistyles().theme;
  // Starts at the end that `on` names, so a switch that is on from the beginning does not slide
  // there first.
  const progress = useSharedValue(on ? 1 : 0);
  // A change halfway starts from where the thumb is at that moment, not from the end.
  useEffect(() => progress.set(withTiming(on ? 1 : 0, timing)), [on, progress]);

  const trackStyle = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(progress.get(), [0, 1], [colors.trackOff, colors.accent]),
  }));
  // Halfway, at 0.5, the thumb is moved by half of `thumbTravel`.
  const thumbStyle = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(progress.get(), [0, 1], [colors.palette.white, colors.accentForeground]),
    transform: [{ translateX: progress.get() * switchGeometry.thumbTravel }],
  }));
  return (
    <Animated.View style={[styles.track, trackStyle]}>
      <Animated.View style={[styles.thumb, thumbStyle]} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({ track: trackShape, thumb: thumbShape });
