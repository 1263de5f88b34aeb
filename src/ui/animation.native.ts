import Animated from "react-native-reanimated";

export {
  makeMutable,
  useAnimatedReaction,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  type SharedValue,
} from "react-native-reanimated";
export { scheduleOnRN } from "react-native-worklets";

/** Takes styles of `useAnimatedStyle`, which change without anything being drawn anew. */
export const AnimatedView = Animated.View;
