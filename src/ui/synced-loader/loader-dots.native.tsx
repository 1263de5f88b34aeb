/*
 * Draws a loader's dots, each of which takes its opacity from the one step value that the hook
 * returns. The styles follow that shared value, so a new step needs no render by React.
 */
import type { ViewStyle } from "react-native";
import Animated, { useAnimatedStyle, type SharedValue } from "react-native-reanimated";
import type { LoaderDotsProps } from "./loader-dots-props";
import { getSyncedLoaderDotOpacity } from "./synced-loader-steps";
import { useSyncedLoaderStep } from "./use-synced-loader-step";

/** One clock moves the light in all loaders. */
export function LoaderDots({ dots, isMoving }: LoaderDotsProps) {
  const step = useSyncedLoaderStep(isMoving);
  return dots.map((look, index) => <Dot key={index} index={index} step={step} look={look} />);
}

function Dot({ index, step, look }: { index: number; step: SharedValue<number>; look: ViewStyle }) {
  // At step 2 the dot with index 3 gets 1, the full light, and the one with index 0 gets 0.56.
  const shining = useAnimatedStyle(() => ({ opacity: getSyncedLoaderDotOpacity(step.get(), index) }), [step, index]);
  return <Animated.View style={[look, shining]} />;
}
