/*
 * Draws a diff document in a scroll view and mounts just the file sections that findShownFiles
 * picks for the current window. The scroll handler records offset and movement in shared values; a
 * reaction rounds the offset to coarse steps and passes these to React state, so that not every
 * scroll event renders. Whenever the model changes, keptPlace gets the present offset and answers
 * with the one to go on from. Touches on the content are followed from start to end, and a tap is
 * hit-tested against the model to begin a comment.
 */
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { View, type GestureResponderEvent, type HostInstance, type LayoutChangeEvent } from "react-native";
import Animated, {
  useAnimatedReaction,
  useAnimatedRef,
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
  type SharedValue,
} from "react-native-reanimated";
import { StyleSheet } from "react-native-unistyles";
import { scheduleOnRN } from "react-native-worklets";
import { useKeyboardShift } from "@/ui/keyboard/keyboard-shift";
import { fileAtDocumentOffset } from "../model/places";
import { hitTestDiffDocument } from "../model/selection";
import { createDiffTextMeasurer } from "../model/text-measurer";
import { SkiaPen } from "../painting/skia-pen";
import { hasReviews } from "../reviews/inline-review-thread-state";
import type { DiffSurfaceProps } from "./diff-surface-props";
import { useDiffWorkspaceCache } from "./diff-workspace-cache-provider";
import { findShownFiles } from "./find-shown-files";
import { FileSection } from "./phone-file-section";
import { HomelessReviews } from "./review-threads";
import { MOVING_MS, TAP_MS, TAP_SLOP } from "./taps";
import { resolveDiffTypography, useDiffModel } from "./use-diff-model";
import { useEditorInView } from "./use-editor-in-view";
import { useFocusRequest } from "./use-focus-request";
import { useHeaderProps } from "./use-header-props";

/** A diff as one long document on a phone: pictures of its lines, which move without being painted again. */
export function SkiaDiffSurface(props: DiffSurfaceProps) {
  const { palette, displayPreferences, mode, keptPlace, contentInsetBottom = 0 } = props;
  const [viewport, setViewport] = useState({ width: 0, height: 0 });
  const reviewActions = mode.kind === "working" ? mode.reviewActions : undefined;
  const typography = resolveDiffTypography(displayPreferences);
  const { family, size } = typography;
  const pen = useMemo(() => new SkiaPen({ family, size }), [family, size]);
  const key = `${family} ${size}`;
  // The key names just what the pen depends on, so another family or size asks the cache for
  // another measurer.
  const measurer = useDiffWorkspaceCache().getMeasurer(key, () => createDiffTextMeasurer((text) => pen.measure(text)));
  const model = useDiffModel(props, viewport.width, typography, measurer);

  const view = useAnimatedRef<Animated.ScrollView>();
  const scrollTop = useSharedValue(0);
  const movedAt = useSharedValue(0);
  const isMoving = useSharedValue(false);
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => {
    scrollTop.set(contentOffset.y);
    const now = Date.now();
    // Compares with the previous event, so it must run before movedAt is overwritten; afterwards
    // the difference would be 0 and every jump would count as movement. Events at 1000 and 1016 ms
    // are 16 ms apart and mean moving; a lone jump seconds later does not.
    isMoving.set(now - movedAt.get() < MOVING_MS);
    movedAt.set(now);
  });
  const [windowTop, setWindowTop] = useState(0);
  // At least 1, because the height is 0 before the first layout and the division below would give
  // NaN. With a height of 800 the step is 400, and an offset of 950 gives a window top of 800.
  const step = Math.max(1, viewport.height / 2);
  useAnimatedReaction(
    () => Math.floor(Math.max(0, scrollTop.get()) / step) * step,
    (top, before) => {
      // The reaction runs on the UI thread, while React state may only be set from the RN thread.
      if (top !== before) scheduleOnRN(setWindowTop, top);
    },
    [step],
  );
  const scrollTo = (top: number) => {
    // Set at once instead of waiting for the scroll event, so that whoever reads the offset next
    // already gets the new one.
    scrollTop.set(top);
    view.current?.scrollTo({ y: top, animated: false });
  };

  useLayoutEffect(() => {
    // Until the width is known the model is built without files, and there is no place to restore
    // in it.
    if (model.files.length === 0) return;
    keptPlace.scrollTo(scrollTop.get());
    const top = keptPlace.show(model, { scrollTop: scrollTop.get(), height: viewport.height }, reviewActions);
    // Differences of up to half a unit are left alone: going from 100 to 100.3 would be a needless
    // jump.
    if (Math.abs(top - scrollTop.get()) <= 0.5) return;
    scrollTop.set(top);
    view.current?.scrollTo({ y: top, animated: false });
  }, [model, keptPlace, scrollTop, view, viewport.height, reviewActions]);
  // Does its work in the cleanup alone: on unmount, or when keptPlace is replaced, the last offset
  // is handed over before the place is hidden.
  useLayoutEffect(
    () => () => {
      keptPlace.scrollTo(scrollTop.get());
      keptPlace.hide();
    },
    [keptPlace, scrollTop],
  );
  useFocusRequest(props, model, scrollTo);

  /** Of each file, how far it is scrolled sideways: it keeps that while it is out of sight. */
  const [offsets] = useState(() => new Map<string, SharedValue<number>>());
  const content = useRef<HostInstance>(null);
  const clearHeight = viewport.height - contentInsetBottom;
  useEditorInView(model, reviewActions, { content, height: clearHeight, scrollTop, scrollTo });
  const touch = useRef<{ x: number; y: number; time: number }>(undefined);
  const startTouch = ({ nativeEvent: { pageX: x, pageY: y, timestamp: time } }: GestureResponderEvent) => {
    // isMoving keeps its value after the last scroll event, as nothing resets it when the view
    // comes to rest. The age of that event is therefore checked too.
    const isStopping = isMoving.get() && Date.now() - movedAt.get() < MOVING_MS;
    touch.current = isStopping ? undefined : { x, y, time };
  };
  /** A finger that has gone away and come back has not tapped either. */
  const moveTouch = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    const { current: start } = touch;
    if (start && Math.hypot(pageX - start.x, pageY - start.y) > TAP_SLOP) touch.current = undefined;
  };
  const endTouch = (event: GestureResponderEvent) => {
    // The finger may have gone farther since the last move event, so the place where it lifts is
    // held to the same slop.
    moveTouch(event);
    const { current: start } = touch;
    touch.current = undefined;
    const { pageX, pageY, timestamp } = event.nativeEvent;
    if (!start || !reviewActions || timestamp - start.time > TAP_MS) return;
    // The content moves with the scrolling, so its top on the page already includes the offset.
    // With the top at -250, a touch at 150 is at 400 in the document.
    content.current?.measure((_x, _y, _width, _height, left, top) => {
      const y = pageY - top;
      const file = fileAtDocumentOffset(model, y);
      // A header that stays in view lies over the lines.
      if (!file || y < scrollTop.get() + file.bodyTop - file.top) return;
      // A file without an entry counts as not scrolled sideways.
      const horizontalOffset = offsets.get(file.path)?.get() ?? 0;
      const hit = hitTestDiffDocument(model, { x: pageX - left, y, horizontalOffset });
      if (hit?.target) reviewActions.onStartComment(hit.target);
    });
  };

  const header = useHeaderProps(props);
  const { shift } = useKeyboardShift();
  // Room below the document that grows with the keyboard shift, so its end can still be scrolled
  // up.
  const spacer = useAnimatedStyle(() => ({ height: shift.get() }));
  // A short document still fills the view, and so takes touches below its last line: a height of
  // 300 in a viewport of 800 with an inset of 50 gives 850.
  const minHeight = Math.max(model.height, viewport.height) + contentInsetBottom;
  return (
    <View
      style={styles.surface}
      onLayout={({ nativeEvent: { layout } }: LayoutChangeEvent) => {
        const { width, height } = layout;
        // A hidden panel has no size, and keeps its document.
        if (width > 0 && height > 0)
          setViewport((before) => (before.width === width && before.height === height ? before : { width, height }));
      }}
    >
      <Animated.ScrollView ref={view} testID="git-diff-scroll" scrollEventThrottle={16} onScroll={onScroll}>
        <View
          ref={content}
          collapsable={false}
          style={{ minHeight }}
          onTouchStart={startTouch}
          onTouchMove={moveTouch}
          onTouchEnd={endTouch}
          onTouchCancel={() => {
            // A cancelled touch must not leave a start behind.
            touch.current = undefined;
          }}
        >
          {reviewActions && <HomelessReviews model={model} reviewActions={reviewActions} />}
          {model.files.slice(...findShownFiles(model, windowTop, viewport.height)).map((place) => (
            <FileSection
              key={place.path}
              place={place}
              header={header}
              isSelected={place.path === props.selectedPath}
              reviewActions={reviewActions && hasReviews(reviewActions, place.path) ? reviewActions : undefined}
              palette={palette}
              pen={pen}
              scrollTop={scrollTop}
              windowTop={windowTop}
              viewportHeight={viewport.height}
              offsets={offsets}
            />
          ))}
        </View>
        <Animated.View pointerEvents="none" style={spacer} />
      </Animated.ScrollView>
    </View>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  surface: { flex: 1, minHeight: 0, overflow: "hidden", backgroundColor: colors.surface0 },
}));
