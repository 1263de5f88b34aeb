/*
 * Keeps the strip in shared values, so that drags and slides run on the UI thread without waiting
 * for React. Events travel there through `send`; each change of motion or position then lets the
 * strip settle, and a choice whose panel is reached travels back.
 */
import { useMemo } from "react";
import {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedReaction,
  useSharedValue,
  withTiming,
} from "react-native-reanimated";
import { scheduleOnRN, scheduleOnUI } from "react-native-worklets";
import type { MobilePanelSelection } from "@/panels/panel-state/panel-state";
import { createMobilePanelMotionState, getMobilePanelAnchor, type MobilePanelTransitionEvent } from "./panel-motion";
import { PANEL_SLIDE } from "./panel-slide";
import { sendToPanels, settlePanels, type PanelStrip } from "./panel-strip";

/**
 * Where the system asks for reduced motion, the slide jumps to its end.
 */
const timing = {
  duration: PANEL_SLIDE.duration,
  easing: Easing.bezier(...PANEL_SLIDE.curve),
  reduceMotion: ReduceMotion.System,
};

/** The strip lives on the thread that draws; `send` reaches it from the app's, and `onReached` comes back there. */
export function usePanelStrip(initial: MobilePanelSelection, onReached: (selection: MobilePanelSelection) => void) {
  const motion = useSharedValue(createMobilePanelMotionState(initial));
  const position = useSharedValue<number>(getMobilePanelAnchor(initial.target));
  // The first choice counts as reported, so onReached hears only of later ones.
  const reportedRevision = useSharedValue(initial.revision);
  const openGesturesBlocked = useSharedValue(false);
  const strip = useMemo(
    (): PanelStrip => ({
      motion,
      position,
      reportedRevision,
      openGesturesBlocked,
      slideTo: (place) => {
        "worklet";
        position.set(withTiming(place, timing));
      },
      stop: () => {
        "worklet";
        cancelAnimation(position);
      },
    }),
    [motion, position, reportedRevision, openGesturesBlocked],
  );
  // Motion is watched beside position because a new choice of the panel already in place moves
  // nothing, yet has to be reported. Settling may itself change motion and so run this again; the
  // second run finds nothing left to change.
  useAnimatedReaction(
    () => [motion.get(), position.get()],
    () => {
      const reached = settlePanels(strip);
      if (reached) scheduleOnRN(onReached, reached);
    },
    [strip, onReached],
  );
  const send = useMemo(() => (event: MobilePanelTransitionEvent) => scheduleOnUI(sendToPanels, strip, event), [strip]);
  return { strip, send };
}
