/*
 * Turns a volume between 0 and 1 into the height and opacity of three bars. `VolumeBars` eases the
 * volume into one shared value, `level`, and each `Bar` reads it in its animated style, so the
 * steps between two volumes need no render. Each `Bar` also has a scale of its own that breathes,
 * and that counts only while the level is close to zero.
 */
import { useEffect } from "react";
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withRepeat,
  withSequence,
  withTiming,
  type SharedValue,
} from "react-native-reanimated";
import { useUnistyles } from "react-native-unistyles";
import { useRetainedPanelActive } from "./retained-panel";

/**
 * At full volume the bar with the longest reach is 12 + 30 × 1.2 = 48 high, exactly the height
 * that `VolumeMeter` reserves. Change them together.
 */
const BASE_HEIGHT = 12;
const VOLUME_RANGE = 30;

/** Each bar moves a little differently, and breathes at its own pace while it is quiet. */
const bars = [
  { reach: 1.2, breath: 1.15, seconds: 0.8, delay: 0 },
  { reach: 1.05, breath: 1.2, seconds: 1, delay: 0.2 },
  { reach: 0.9, breath: 1.25, seconds: 1.2, delay: 0.4 },
];

export interface VolumeMeterProps {
  /** From 0 to 1. */
  volume: number;
  isMuted?: boolean;
  /** The person is heard. */
  isSpeaking?: boolean;
  color?: string;
}

/** Three bars that move with a voice. */
export function VolumeBars({ volume, isMuted = false, isSpeaking = false, color }: VolumeMeterProps) {
  const { foreground } = useUnistyles().theme.colors;
  const level = useSharedValue(0);
  useEffect(() => {
    // Bars rise in 70 ms and fall in 140, so that the start of a word shows at once. Muting sets a
    // plain value, which also ends an animation under way.
    if (isMuted) level.set(0);
    else level.set(withTiming(volume, { duration: volume > level.get() ? 70 : 140, easing: Easing.out(Easing.cubic) }));
  }, [level, volume, isMuted]);
  return (
    <>
      {bars.map((bar) => (
        <Bar
          key={bar.seconds}
          {...bar}
          level={level}
          isMuted={isMuted}
          isSpeaking={isSpeaking}
          color={color ?? foreground}
        />
      ))}
    </>
  );
}

interface BarProps extends Required<Omit<VolumeMeterProps, "volume">> {
  reach: number;
  breath: number;
  seconds: number;
  delay: number;
  level: SharedValue<number>;
}

function Bar({ reach, breath, seconds, delay, level, isMuted, isSpeaking, color }: BarProps) {
  const scale = useSharedValue(1);
  const isReduced = useReducedMotion();
  const isInSight = useRetainedPanelActive();
  const isStill = isReduced || !isInSight || isMuted;
  useEffect(() => {
    if (isStill) return;
    const timing = { duration: seconds * 1000, easing: Easing.inOut(Easing.ease) };
    const breathe = withSequence(withTiming(breath, timing), withTiming(1, timing));
    // The delay lies inside the repeat and so comes before every breath: the second bar takes 0.2
    // + 1 + 1 = 2.2 seconds a round. The bars therefore drift apart.
    scale.set(withRepeat(withDelay(delay * 1000, breathe), -1));
    return () => {
      // The repeat has no end of its own. Going back to 1 leaves a still bar at its plain height,
      // not halfway through a breath.
      cancelAnimation(scale);
      scale.set(1);
    };
  }, [scale, isStill, breath, seconds, delay]);
  const style = useAnimatedStyle(() => {
    const volume = level.get();
    const height = BASE_HEIGHT + VOLUME_RANGE * volume * reach;
    const opacity = isMuted ? 0.3 : isSpeaking ? 0.9 + volume * 0.3 : 0.5;
    // With sound, the breathing is left out of the height. While speaking, the opacity would pass
    // 1 from a volume of about a third on, hence the limit.
    return { height: volume > 0.001 ? height : height * scale.get(), opacity: Math.min(1, opacity) };
  });
  return <Animated.View style={[{ width: 8, borderRadius: 4, backgroundColor: color }, style]} />;
}
