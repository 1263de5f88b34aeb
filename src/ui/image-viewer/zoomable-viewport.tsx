/*
 * Holds the zoom state and joins canvas, keys and toolbar around it. The layout gives the
 * viewport's size, from which `place` is derived at each render; gestures, keys and buttons then
 * compute a new transform from `place` and the current one. The transform is a shared value that
 * moves the content without a render, while `settledScale` is a copy in React state for the
 * toolbar. Whoever changes the scale has to bring that copy up to date as well.
 */
import { dequal } from "dequal";
import { useLayoutEffect, useState, type ReactNode } from "react";
import { View, type KeyDownEvent, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { AnimatedView, useAnimatedStyle, useSharedValue } from "../animation";
import { useStableEvent } from "../use-stable-event";
import { ViewportCanvas } from "./viewport-canvas";
import type { WheelActivation } from "./viewport-canvas-props";
import {
  FIT_TRANSFORM,
  fitContentSize,
  panContent,
  zoomContentAtPoint,
  type Point,
  type Size,
  type ViewportFit,
} from "./viewport-geometry";
import { ViewportToolbar, type ViewportToolbarAction } from "./viewport-toolbar";

export interface ZoomableViewportProps {
  /** Only the proportions count. */
  contentSize: Size;
  /** Fills the frame that it is given. */
  children: ReactNode;
  actions?: readonly ViewportToolbarAction[];
  accessibilityLabel?: string;
  fit?: ViewportFit;
  minScale?: number;
  maxScale?: number;
  onPressOutsideContent?: () => void;
  wheelActivation?: WheelActivation;
  style?: StyleProp<ViewStyle>;
}

/**
 * One array for all renders: a new one each time would defeat the toolbar's memo.
 */
const NO_ACTIONS: readonly ViewportToolbarAction[] = [];
const ZOOM_STEP = 1.25;
/** How far an arrow key moves the content, as a part of the viewport. */
const ARROW_STEP = 0.1;
/**
 * The content moves against the arrow, since the arrow tells where to look: ArrowRight shifts it
 * to the left and brings its right part into view.
 */
const arrows = new Map<string, Point>([
  ["ArrowLeft", { x: 1, y: 0 }],
  ["ArrowRight", { x: -1, y: 0 }],
  ["ArrowUp", { x: 0, y: 1 }],
  ["ArrowDown", { x: 0, y: -1 }],
]);

/** Shows its content as large as it fits, and lets people come closer and look around. */
export function ZoomableViewport({
  contentSize,
  children,
  actions = NO_ACTIONS,
  accessibilityLabel,
  fit,
  minScale = 0.25,
  maxScale = 8,
  onPressOutsideContent,
  wheelActivation = "always",
  style,
}: ZoomableViewportProps) {
  // Null until the first layout with an area. Until then no content is drawn, and zooming and
  // panning do nothing.
  const [viewport, setViewport] = useState<Size | null>(null);
  const place = viewport && {
    viewport,
    fittedContent: fitContentSize(contentSize, viewport, fit),
    limits: { minScale, maxScale },
  };
  const transform = useSharedValue(FIT_TRANSFORM);
  /** For the toolbar, which gestures under way do not draw anew. */
  const [settledScale, setSettledScale] = useState(1);
  const settle = useStableEvent(() => setSettledScale(transform.get().scale));
  // Sets the copy directly, as the scale of FIT_TRANSFORM is known to be 1.
  const reset = useStableEvent(() => {
    transform.set(FIT_TRANSFORM);
    setSettledScale(1);
  });
  const zoom = useStableEvent((factor: number) => {
    if (!place) return;
    const current = transform.get();
    // The toolbar has no pointer to zoom at, so the middle of the viewport stays in place. An
    // offset of 50 at scale 2 becomes 62.5 at scale 2.5, if the edges allow it.
    const focalPoint = { x: place.viewport.width / 2, y: place.viewport.height / 2 };
    const next = zoomContentAtPoint({ ...place, transform: current, scale: current.scale * factor, focalPoint });
    transform.set(next);
    // Takes the limited scale and not the wanted one: from 7 a step would lead to 8.75, but with a
    // maximum of 8 the toolbar gets exactly 8 and disables its button.
    setSettledScale(next.scale);
  });
  const zoomIn = useStableEvent(() => zoom(ZOOM_STEP));
  const zoomOut = useStableEvent(() => zoom(1 / ZOOM_STEP));
  /** Keys work wherever the focus is in the viewer, also on one of its buttons. */
  function look(event: KeyDownEvent) {
    const direction = arrows.get(event.nativeEvent.key);
    if (!direction || !place) return;
    // Comes after the check, so that other keys, such as Tab and Enter, keep their usual effect.
    event.preventDefault();
    const { width, height } = place.viewport;
    const delta = { x: direction.x * width * ARROW_STEP, y: direction.y * height * ARROW_STEP };
    // Panning leaves the scale as it is, so `settledScale` needs no update. Content that fits the
    // viewport does not move at all.
    transform.set(panContent({ ...place, transform: transform.get(), delta }));
  }

  const { width, height } = contentSize;
  // The parameters are not read. They are there so that the effect below can name what starts the
  // view afresh: other proportions or another viewport size.
  const restart = useStableEvent((_width: number, _height: number, _viewport: Size | null) => reset());
  // The numbers are compared and not `contentSize` itself, so an equal size in a new object keeps
  // the zoom. As a layout effect it runs before the new content is painted with the old transform.
  useLayoutEffect(() => restart(width, height, viewport), [restart, width, height, viewport]);

  const moved = useAnimatedStyle(() => {
    const { x, y, scale } = transform.get();
    // The translation has to stand before the scale: that way the offset counts in viewport
    // pixels, as the geometry functions assume, and is not multiplied by the scale.
    return { transform: [{ translateX: x }, { translateY: y }, { scale }] };
  });
  return (
    <View
      onLayout={({ nativeEvent: { layout } }) => {
        // A frame without area, as when it is hidden, is ignored, so the last usable size and the
        // zoom remain.
        if (layout.width <= 0 || layout.height <= 0) return;
        const size = { width: layout.width, height: layout.height };
        // Another place on the screen is no reason to lose what one looks at.
        setViewport((before) => (dequal(before, size) ? before : size));
      }}
      onKeyDown={isWeb ? look : undefined}
      style={[styles.viewport, style]}
    >
      <ViewportCanvas
        place={place}
        transform={transform}
        accessibilityLabel={accessibilityLabel}
        onSettled={settle}
        onReset={reset}
        onPressOutsideContent={onPressOutsideContent}
        wheelActivation={wheelActivation}
      >
        {place && <AnimatedView style={[{ flexShrink: 0, ...place.fittedContent }, moved]}>{children}</AnimatedView>}
      </ViewportCanvas>
      <ViewportToolbar
        actions={actions}
        scale={settledScale}
        minScale={minScale}
        maxScale={maxScale}
        onZoomIn={zoomIn}
        onZoomOut={zoomOut}
        onReset={reset}
      />
    </View>
  );
}

const styles = StyleSheet.create({ viewport: { flex: 1, minHeight: 0, overflow: "hidden" } });
