/*
 * Turns pointer and wheel input on a DOM element into new values of the shared transform. Each
 * drag or wheel step reads the current transform, has the geometry functions compute a limited
 * one, and writes it back, so this component keeps no state of its own. The effect hands the
 * handlers to followPointers and returns what it gives back as the cleanup. Until `place` is
 * known, drags, presses and wheel turns change nothing.
 */
import { useEffect, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { useStableEvent } from "../use-stable-event";
import { canvasStyle } from "./canvas-style";
import { followPointers } from "./follow-pointers.web";
import type { ViewportCanvasProps } from "./viewport-canvas-props";
import { isPointInsideTransformedContent, panContent, zoomContentAtPoint, type Point } from "./viewport-geometry";

const middleOf = (points: readonly Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
});

/**
 * At least 1, since the result is also used as a divisor. Fingers that go from 100 to 150 apart
 * take a scale of 2 to 2 * 150 / 100 = 3.
 */
const spreadOf = ([one, other]: readonly Point[]) =>
  one && other ? Math.max(1, Math.hypot(one.x - other.x, one.y - other.y)) : 1;

/** Lets mouse, trackpad and fingers move and zoom the content. */
export function ViewportCanvas(props: ViewportCanvasProps) {
  const { place, transform, accessibilityLabel, onSettled, onReset, onPressOutsideContent, wheelActivation } = props;
  const canvas = useRef<HostInstance>(null);

  // One remaining pointer pans by the way it went. With more, the content under the old middle
  // goes to the new middle, so that two fingers can zoom and move in the same step.
  const drag = useStableEvent((before: readonly Point[], after: readonly Point[]) => {
    if (!place) return;
    const [from, to] = [middleOf(before), middleOf(after)];
    const current = transform.get();
    transform.set(
      after.length === 1
        ? panContent({ ...place, transform: current, delta: { x: to.x - from.x, y: to.y - from.y } })
        : zoomContentAtPoint({
            ...place,
            transform: current,
            scale: (current.scale * spreadOf(after)) / spreadOf(before),
            focalPoint: from,
            movedTo: to,
          }),
    );
  });
  const press = useStableEvent((point: Point) => {
    if (place && !isPointInsideTransformedContent({ ...place, point, transform: transform.get() }))
      onPressOutsideContent?.();
  });
  const turnWheel = useStableEvent((event: WheelEvent, focalPoint: Point): boolean => {
    const { deltaY, deltaMode, ctrlKey, metaKey } = event;
    if (!place || (wheelActivation === "modifier" && !ctrlKey && !metaKey)) return false;
    // Browsers tell of two fingers on a trackpad as of a wheel with Control, in small steps.
    const steps = deltaY * (deltaMode === WheelEvent.DOM_DELTA_LINE ? 20 : 1) * (ctrlKey ? 5 : 1);
    const current = transform.get();
    // The exponent makes equal turns multiply the scale equally, so that a turn back undoes a
    // turn: 100 steps give a factor of about 0.82, and -100 about 1.22.
    const scale = current.scale * Math.exp(-steps / 500);
    transform.set(zoomContentAtPoint({ ...place, transform: current, scale, focalPoint }));
    // A wheel has no end of a drag to wait for, so every turn reports its scale at once.
    onSettled();
    return true;
  });

  useEffect(() => {
    const element = domElement(canvas.current);
    if (!element) return;
    return followPointers(element, {
      onDrag: drag,
      onDragEnd: onSettled,
      onPress: press,
      onDoublePress: onReset,
      onWheel: turnWheel,
    });
  }, [drag, press, turnWheel, onSettled, onReset]);

  return (
    <View
      ref={canvas}
      role={accessibilityLabel ? "img" : undefined}
      aria-label={accessibilityLabel}
      style={[canvasStyle, untouched]}
    >
      {props.children}
    </View>
  );
}

/** The browser leaves all gestures on it to us. */
const untouched: object = { touchAction: "none", userSelect: "none", cursor: "grab" };
