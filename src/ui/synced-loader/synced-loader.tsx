import { View } from "react-native";
import { usePrefersReducedMotion } from "@/device/reduced-motion";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { useRetainedPanelActive } from "../retained-panel";
import { LoaderDots } from "./loader-dots";
import { SYNCED_LOADER_DOT_COUNT } from "./synced-loader-steps";

interface Props {
  /** The side of its square. */
  size?: number;
  color: string;
}

/** Says that something is at work: a light that runs round six dots, at the same place in all loaders on the screen. */
export function SyncedLoader({ size = 10, color }: Props) {
  const isSeen = useRetainedPanelActive();
  const prefersReducedMotion = usePrefersReducedMotion();
  const gap = Math.max(1, Math.round(size * 0.12));
  const dot = Math.max(2, (size - 2 * gap) / 3);
  const dots = Array.from({ length: SYNCED_LOADER_DOT_COUNT }, (_, index) => ({
    position: "absolute" as const,
    left: (index % 2) * (dot + gap),
    top: Math.floor(index / 2) * (dot + gap),
    width: dot,
    height: dot,
    borderRadius: dot / 2,
    backgroundColor: color,
  }));
  return (
    <View aria-hidden style={[centered, inlineDynamicStyle({ width: size, height: size })]}>
      <View style={inlineDynamicStyle({ width: 2 * dot + gap, height: 3 * dot + 2 * gap })}>
        <LoaderDots dots={dots} isMoving={isSeen && !prefersReducedMotion} />
      </View>
    </View>
  );
}

const centered = { alignItems: "center", justifyContent: "center" } as const;
