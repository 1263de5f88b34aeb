import { useEffect } from "react";
import { Pressable, type GestureResponderEvent, type StyleProp, type ViewStyle } from "react-native";
import Animated, {
  Easing,
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from "react-native-reanimated";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { ariaState } from "./aria-state";
import { createControlGeometry, switchGeometry } from "./control-geometry";
import { pressWithSpace } from "./press-with-space";

interface SwitchProps {
  value: boolean;
  onValueChange?: (value: boolean) => void;
  disabled?: boolean;
  accessibilityLabel?: string;
  testID?: string;
  style?: StyleProp<ViewStyle>;
}

/** Shows the value it is given; a press only asks for the other one. */
export function Switch({ value, onValueChange, disabled = false, accessibilityLabel, testID, style }: SwitchProps) {
  const change = () => {
    if (!disabled) onValueChange?.(!value);
  };
  const press = (event: GestureResponderEvent) => {
    event.stopPropagation();
    change();
  };
  return (
    <Pressable
      {...ariaState({ checked: value, disabled })}
      accessibilityRole="switch"
      accessibilityLabel={accessibilityLabel}
      testID={testID}
      hitSlop={8}
      disabled={disabled}
      onPress={press}
      onKeyDown={pressWithSpace(change)}
      style={[styles.control, disabled && styles.disabled, style]}
    >
      <Track on={value} />
    </Pressable>
  );
}

const timing = { duration: 180, easing: Easing.inOut(Easing.ease) };

function Track({ on }: { on: boolean }) {
  const { colors } = useUnistyles().theme;
  const progress = useSharedValue(on ? 1 : 0);
  useEffect(() => progress.set(withTiming(on ? 1 : 0, timing)), [on, progress]);

  const trackStyle = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(progress.get(), [0, 1], [colors.trackOff, colors.accent]),
  }));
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

const { trackWidth, trackHeight, thumbSize } = switchGeometry;

const styles = StyleSheet.create((theme) => {
  const { switchControl, controlDisabled } = createControlGeometry(theme);
  return {
    control: { ...switchControl, borderRadius: theme.borderRadius.lg },
    disabled: controlDisabled,
    track: {
      width: trackWidth,
      height: trackHeight,
      borderRadius: trackHeight / 2,
      padding: (trackHeight - thumbSize) / 2,
    },
    thumb: {
      width: thumbSize,
      height: thumbSize,
      borderRadius: thumbSize / 2,
      shadowColor: "rgba(0, 0, 0, 0.25)",
      shadowOffset: { width: 0, height: 1 },
      shadowRadius: 2,
      shadowOpacity: 1,
      elevation: 2,
    },
  };
});
