/*
 * Turns pan, pinch and taps into changes of the shared transform, with the arithmetic left to the
 * geometry functions. Pan and pinch each note the transform when they begin and work out every
 * update from that, not from the update before. The handlers are worklets, so they reach the
 * callbacks of the props through scheduleOnRN.
 */
import { View } from "react-native";
import {
  GestureDetector,
  useExclusiveGestures,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
  useTapGesture,
} from "react-native-gesture-handler";
import { useSharedValue } from "react-native-reanimated";
import { scheduleOnRN } from "react-native-worklets";
import { canvasStyle } from "./canvas-style";
import type { ViewportCanvasProps } from "./viewport-canvas-props";
import {
  FIT_TRANSFORM,
  isActivePinchUpdate,
  isPointInsideTransformedContent,
  panContent,
  zoomContentAtPoint,
  type Point,
} from "./viewport-geometry";

/** Lets fingers move and zoom the content, without a word to the side that draws. */
export function ViewportCanvas(props: ViewportCanvasProps) {
  const { place, transform, accessibilityLabel, onSettled, onReset, onPressOutsideContent, children } = props;
  /** Where the gesture found the content. */
  const start = useSharedValue(FIT_TRANSFORM);
  /** Where the fingers were when there were two of them. */
  const pinchedAt = useSharedValue<Point | null>(null);
  /** A lifted finger is missed here before the pinch tells of it. */
  const touchCount = useSharedValue(0);

  // One finger only: pan and pinch share `start` and both write `transform`, so a pan with two
  // fingers would overwrite what the pinch has set.
  const pan = usePanGesture({
    maxPointers: 1,
    onActivate: () => {
      "worklet";
      start.set(transform.get());
    },
    // The translation counts from the beginning of the gesture. After updates of 10 and 15 the
    // content is asked to move 15; added to the current transform it would be 25.
    onUpdate: ({ translationX, translationY }) => {
      "worklet";
      if (!place) return;
      transform.set(panContent({ ...place, transform: start.get(), delta: { x: translationX, y: translationY } }));
    },
  });
  const countTouches = ({ numberOfTouches }: { numberOfTouches: number }) => {
    "worklet";
    touchCount.set(numberOfTouches);
  };
  const pinch = usePinchGesture({
    onTouchesDown: countTouches,
    onTouchesUp: countTouches,
    onActivate: ({ numberOfPointers }) => {
      "worklet";
      touchCount.set(numberOfPointers);
      start.set(transform.get());
      pinchedAt.set(null);
    },
    onUpdate: ({ scale, focalX, focalY, numberOfPointers }) => {
      "worklet";
      if (!place || !isActivePinchUpdate(touchCount.get(), numberOfPointers)) return;
      const movedTo = { x: focalX, y: focalY };
      // The first update fixes this point and later ones keep it, so fingers that travel while
      // pinching also move the content. The scale is relative too: begun at 2, a pinch of 1.5 asks
      // for 3.
      const focalPoint = pinchedAt.get() ?? movedTo;
      pinchedAt.set(focalPoint);
      const from = start.get();
      transform.set(zoomContentAtPoint({ ...place, transform: from, scale: from.scale * scale, focalPoint, movedTo }));
    },
    // Runs for a pinch that failed or was cancelled as well, so no old count is left for the next.
    onFinalize: () => {
      "worklet";
      touchCount.set(0);
      scheduleOnRN(onSettled);
    },
  });
  const doubleTap = useTapGesture({
    numberOfTaps: 2,
    onActivate: () => {
      "worklet";
      scheduleOnRN(onReset);
    },
  });
  const tap = useTapGesture({
    onActivate: (point) => {
      "worklet";
      if (!place || !onPressOutsideContent) return;
      if (!isPointInsideTransformedContent({ ...place, point, transform: transform.get() }))
        scheduleOnRN(onPressOutsideContent);
    },
  });
  // The earlier gestures go first: a single tap has to wait until a double tap is ruled out, or
  // the first of two taps could already count as a press outside.
  const gesture = useExclusiveGestures(useSimultaneousGestures(pan, pinch), doubleTap, tap);

  return (
    <GestureDetector gesture={gesture}>
      <View
        collapsable={false}
        role={accessibilityLabel ? "img" : undefined}
        aria-label={accessibilityLabel}
        style={canvasStyle}
      >
        {children}
      </View>
    </GestureDetector>
  );
}
