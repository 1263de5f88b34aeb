/*
 * Lets a finger drag a column's width on the UI thread. The gesture writes a shared value that the
 * animated style reads, so React is not involved until the end, when the result goes to onResize
 * on the React Native thread. The width prop stays the settled value: drags start from it, a
 * canceled one returns to it, and a change of it overwrites the shared value.
 */
import { useLayoutEffect, useState } from "react";
import { View } from "react-native";
import { GestureDetector, usePanGesture } from "react-native-gesture-handler";
import Animated, { useAnimatedStyle, useSharedValue } from "react-native-reanimated";
import { StyleSheet } from "react-native-unistyles";
import { scheduleOnRN } from "react-native-worklets";
import type { ResizableColumnProps } from "./resizable-column-props";
import {
  resolveSidebarResizeHandleGeometry,
  SIDEBAR_RESIZE_ACTIVATION_OFFSET,
  SIDEBAR_RESIZE_FAIL_OFFSET,
} from "./sidebar-resize-handle-geometry";

/** By how many px a screen reader moves the edge at a time. */
const STEP = 16;
/**
 * False asks for the touch measures, 24 wide and 88 high, worked out once because they do not
 * change here.
 */
const { width: handleWidth, height: handleHeight } = resolveSidebarResizeHandleGeometry(false);

/** A column beside the content, as wide as the person drags it. While it is dragged nothing is drawn anew. */
export function ResizableColumn({
  edge,
  width,
  fitWidth,
  onResize,
  label,
  testID,
  style,
  children,
}: ResizableColumnProps) {
  const live = useSharedValue(width);
  const start = useSharedValue(width);
  const [isPressed, setIsPressed] = useState(false);
  // Takes over a width that was settled or changed outside a drag, before the new frame is shown.
  useLayoutEffect(() => live.set(width), [live, width]);
  // Moving right widens a column held at its right edge and narrows one held at its left.
  const direction = edge === "right" ? 1 : -1;
  const gesture = usePanGesture({
    hitSlop: { left: 8, right: 8 },
    activeOffsetX: [-SIDEBAR_RESIZE_ACTIVATION_OFFSET, SIDEBAR_RESIZE_ACTIVATION_OFFSET],
    failOffsetY: [-SIDEBAR_RESIZE_FAIL_OFFSET, SIDEBAR_RESIZE_FAIL_OFFSET],
    // Begins with the touch, before the 6 px that activate the drag, so the grip shows at once.
    onBegin: () => {
      "worklet";
      scheduleOnRN(setIsPressed, true);
    },
    onActivate: ({ translationX }) => {
      "worklet";
      // The edge does not jump by the way that the finger took until it was clear that it drags.
      start.set(width - direction * translationX);
    },
    // With a width of 300 and activation at 6 px, start is 294; at 26 px the column asks for 320.
    // The fit is applied to the sum and not stored in start, so a finger that went past a limit
    // must come back to it before the edge moves again.
    onUpdate: ({ translationX }) => {
      "worklet";
      live.set(fitWidth(start.get() + direction * translationX));
    },
    // Reached only by a drag that was activated, so a mere tap reports no width.
    onDeactivate: ({ canceled }) => {
      "worklet";
      if (canceled) live.set(width);
      else scheduleOnRN(onResize, live.get());
    },
    // Runs for failed gestures as well, such as one that turned into a vertical scroll, so the
    // grip does not stay behind.
    onFinalize: () => {
      "worklet";
      scheduleOnRN(setIsPressed, false);
    },
  });
  const size = useAnimatedStyle(() => ({ width: live.get() }), [live]);
  return (
    <Animated.View style={[style, size]}>
      {children}
      <View pointerEvents="box-none" style={[styles.edge, { [edge]: 0 }]}>
        <GestureDetector gesture={gesture}>
          <View
            collapsable={false}
            accessible
            aria-label={label}
            // A screen reader moves it by swipes up and down.
            accessibilityRole="adjustable"
            accessibilityActions={[{ name: "increment" }, { name: "decrement" }]}
            onAccessibilityAction={({ nativeEvent: { actionName } }) =>
              onResize(fitWidth(width + (actionName === "increment" ? STEP : -STEP)))
            }
            testID={testID}
            style={styles.target}
          >
            {isPressed && <View testID={`${testID}-grip`} style={styles.grip} />}
          </View>
        </GestureDetector>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  edge: { position: "absolute", top: 0, bottom: 0, width: handleWidth, justifyContent: "center", zIndex: 10 },
  target: { height: handleHeight ?? "100%", alignItems: "center", justifyContent: "center" },
  grip: { width: 4, height: 36, borderRadius: 2, backgroundColor: colors.foreground, opacity: 0.3 },
}));
