import { View } from "react-native";
import Animated, { useAnimatedStyle, type SharedValue } from "react-native-reanimated";
import { usePrefersReducedMotion } from "@/device/reduced-motion";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { useRetainedPanelActive } from "../retained-panel";
import { getSyncedLoaderDotOpacity, SYNCED_LOADER_DOT_COUNT } from "./synced-loader-steps";
import { useSyncedLoaderStep } from "./use-synced-loader-step";

interface Props {
  /** The side of its square. */
  size?: number;
  color: string;
}

/** Says that something is at work: a light that runs round six dots, at the same place in all loaders on the screen. */
export function SyncedLoader({ size = 10, color }: Props) {
  const step = useSyncedLoaderStep(useRetainedPanelActive(), usePrefersReducedMotion());
  const gap = Math.max(1, Math.round(size * 0.12));
  const dot = Math.max(2, (size - 2 * gap) / 3);
  const grid = inlineDynamicStyle({ width: 2 * dot + gap, height: 3 * dot + 2 * gap });
  return (
    <View aria-hidden style={[centered, inlineDynamicStyle({ width: size, height: size })]}>
      <View style={grid}>
        {Array.from({ length: SYNCED_LOADER_DOT_COUNT }, (_, index) => (
          <Dot key={index} index={index} step={step} size={dot} distance={dot + gap} color={color} />
        ))}
      </View>
    </View>
  );
}

interface DotProps {
  index: number;
  step: SharedValue<number>;
  size: number;
  /** From one dot to the next. */
  distance: number;
  color: string;
}

function Dot({ index, step, size, distance, color }: DotProps) {
  const shining = useAnimatedStyle(() => ({ opacity: getSyncedLoaderDotOpacity(step.get(), index) }), [step, index]);
  const place = {
    position: "absolute" as const,
    left: (index % 2) * distance,
    top: Math.floor(index / 2) * distance,
    width: size,
    height: size,
    borderRadius: size / 2,
    backgroundColor: color,
  };
  return <Animated.View style={[place, shining]} />;
}

const centered = { alignItems: "center", justifyContent: "center" } as const;
