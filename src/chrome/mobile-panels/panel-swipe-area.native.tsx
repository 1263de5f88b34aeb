/*
 * Turns a finger's touches into motion of the panel strip on a phone. Touches are judged by hand
 * until they prove to be a swipe; then the drag moves the strip, and its release slides it on or
 * back. The handlers run as worklets on the UI thread, where the strip lives, and only a changed
 * choice is passed on to the React thread. The revision taken at activation names the drag in each
 * later call, so a newer choice leaves the rest of the drag without effect.
 */
import { useEffect } from "react";
import { View } from "react-native";
import { GestureDetector, GestureStateManager, usePanGesture } from "react-native-gesture-handler";
import { useSharedValue } from "react-native-reanimated";
import { scheduleOnRN, scheduleOnUI } from "react-native-worklets";
import { useScrolledContentTouch } from "@/ui/horizontal-scroll.native";
import { useMobilePanelsRuntime } from "./mobile-panels-provider";
import { canBeginMobilePanelGesture, isMobilePanelGestureCurrent, type MobilePanelCommit } from "./panel-motion";
import { beginPanelGesture, finishPanelGesture, updatePanelGesture } from "./panel-strip";
import { getDraggedPosition, resolveMobilePanelGestureIntent, resolveSwipeTarget } from "./panel-swipe";
import type { PanelSwipeAreaProps } from "./panel-swipe-area-props";

/** Lets a finger drag a panel in, or out, wherever in its children it begins. */
export function PanelSwipeArea({ swipe, isEnabled = true, onSwipe, isCovered, children }: PanelSwipeAreaProps) {
  const { strip, commit, windowWidth } = useMobilePanelsRuntime();
  const isOnScrolledContent = useScrolledContentTouch();
  // Shared, since several worklets need it. -1 stands for no drag, and is also what
  // beginPanelGesture gives when the strip is not free.
  const startedRevision = useSharedValue(-1);
  const start = useSharedValue({ x: 0, y: 0 });
  const commitSwipe = (result: MobilePanelCommit) => commit(result, onSwipe);

  const gesture = usePanGesture({
    enabled: isEnabled,
    manualActivation: true,
    onTouchesDown: ({ changedTouches: [touch] }) => {
      "worklet";
      if (touch) start.set({ x: touch.absoluteX, y: touch.absoluteY });
    },
    onTouchesMove: ({ handlerTag, numberOfTouches, changedTouches: [touch] }) => {
      "worklet";
      // Checked ahead of the running drag below, so a second finger gives up the gesture before
      // and after activation alike.
      if (!touch || numberOfTouches !== 1) return GestureStateManager.fail(handlerTag);
      const state = strip.motion.get();
      // Must come before the check for a free strip: a strip under a drag is no longer settled, so
      // the drag would fail itself at its next move.
      if (isMobilePanelGestureCurrent(state, startedRevision.get())) return;
      const intent = resolveMobilePanelGestureIntent({
        deltaX: touch.absoluteX - start.get().x,
        deltaY: touch.absoluteY - start.get().y,
        direction: swipe.direction,
        openGesturesBlocked: swipe.from === "agent" && strip.openGesturesBlocked.get(),
      });
      // Only a swipe to the right gives way to scrolled content; one to the left ignores it.
      const isHeld = swipe.direction === 1 && isOnScrolledContent.get();
      const isFree = canBeginMobilePanelGesture(state, swipe.from, strip.position.get());
      if (isHeld || !isFree || intent === "fail") GestureStateManager.fail(handlerTag);
      else if (intent === "activate") GestureStateManager.activate(handlerTag);
    },
    onActivate: () => {
      "worklet";
      startedRevision.set(beginPanelGesture(strip, swipe.from));
    },
    onUpdate: ({ translationX }) => {
      "worklet";
      // In a window 390 wide, a finger 130 to the right of its start takes the strip from 0 to
      // about -0.33, a third of the way to the agent list.
      updatePanelGesture(strip, startedRevision.get(), getDraggedPosition(swipe, translationX, windowWidth));
    },
    onDeactivate: (release) => {
      "worklet";
      // A canceled release slides back to the panel chosen last, whatever the target says. The
      // result is null when the panel stays the same, or when a newer choice has ended the drag.
      const result = finishPanelGesture(strip, {
        startedRevision: startedRevision.get(),
        target: resolveSwipeTarget(swipe, release, windowWidth),
        success: !release.canceled,
      });
      if (result) scheduleOnRN(commitSwipe, result);
    },
  });

  // A drag whose area goes away is told nothing more, and would hold the strip for ever.
  useEffect(
    () => () =>
      scheduleOnUI(() => {
        "worklet";
        // Harmless after a drag that ended as usual, since no gesture is current then. Without
        // success there is nothing to commit, so the result can be dropped.
        finishPanelGesture(strip, { startedRevision: startedRevision.get(), target: swipe.from, success: false });
      }),
    [strip, startedRevision, swipe],
  );

  return (
    <GestureDetector gesture={gesture}>
      <View collapsable={false} aria-hidden={isCovered} style={fill}>
        {children}
      </View>
    </GestureDetector>
  );
}

const fill = { flex: 1 } as const;
