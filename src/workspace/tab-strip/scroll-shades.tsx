import { useId, useRef } from "react";
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { AnimatedView, useAnimatedStyle, useSharedValue, type SharedValue } from "@/ui/animation";

/** Allows for rounding. */
const EDGE_EPSILON = 1;
/** In px. A tab that is brought into sight stays this far from the row's ends, where the shades are. */
export const SHADE_WIDTH = 24;

/** Knows at which ends a row of tabs goes on. Scrolling it draws nothing anew. */
export function useHorizontalScrollBoundary() {
  const before = useSharedValue(0);
  const after = useSharedValue(0);
  const known = useRef({ offset: 0, width: 0, content: 0 });
  function update(change: Partial<typeof known.current>): void {
    const { offset, width, content } = Object.assign(known.current, change);
    before.set(offset > EDGE_EPSILON ? 1 : 0);
    after.set(offset + width < content - EDGE_EPSILON ? 1 : 0);
  }
  return {
    shades: { before, after },
    /** For the view that scrolls. */
    handlers: {
      scrollEventThrottle: 16,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => update({ width: nativeEvent.layout.width }),
      onContentSizeChange: (content: number) => update({ content }),
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
        update({
          offset: nativeEvent.contentOffset.x,
          width: nativeEvent.layoutMeasurement.width,
          content: nativeEvent.contentSize.width,
        }),
    },
  };
}

interface Props {
  shades: { before: SharedValue<number>; after: SharedValue<number> };
  backdrop: "surface0" | "surfaceSidebar";
  testIDPrefix: string;
}

/** Lies over both ends of a row of tabs: the tabs fade out where there are more of them. */
export function HorizontalScrollBoundaryShades({ shades, backdrop, testIDPrefix }: Props) {
  return (
    <>
      <Shade side="left" opacity={shades.before} backdrop={backdrop} testID={`${testIDPrefix}-left`} />
      <Shade side="right" opacity={shades.after} backdrop={backdrop} testID={`${testIDPrefix}-right`} />
    </>
  );
}

interface ShadeProps extends Pick<Props, "backdrop"> {
  side: "left" | "right";
  opacity: SharedValue<number>;
  testID: string;
}

function Shade({ side, opacity, backdrop, testID }: ShadeProps) {
  const color = useUnistyles().theme.colors[backdrop];
  // It becomes part of an address, in which React's own signs would mean something else.
  const id = `horizontal-scroll-boundary-${side}-${useId().replace(/[^\w-]/g, "")}`;
  const shown = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  const isLeft = side === "left";
  return (
    <AnimatedView
      pointerEvents="none"
      testID={testID}
      style={[styles.shade, isLeft ? styles.left : styles.right, shown]}
    >
      <Svg width="100%" height="100%" preserveAspectRatio="none">
        <Defs>
          <LinearGradient id={id} x1="0%" y1="0%" x2="100%" y2="0%">
            <Stop offset="0%" stopColor={color} stopOpacity={isLeft ? 1 : 0} />
            <Stop offset="100%" stopColor={color} stopOpacity={isLeft ? 0 : 1} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </AnimatedView>
  );
}

const styles = StyleSheet.create({
  shade: { position: "absolute", top: 0, bottom: 1, width: SHADE_WIDTH },
  left: { left: 0 },
  right: { right: 0 },
});
