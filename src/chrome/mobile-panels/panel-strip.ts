import type { MobilePanelSelection, MobilePanelTarget } from "@/panels/panel-state/panel-state";
import {
  canBeginMobilePanelGesture,
  getMobilePanelAnchor,
  isMobilePanelAtRest,
  isMobilePanelGestureCurrent,
  transitionMobilePanel,
  type MobilePanelCommit,
  type MobilePanelMotionState,
  type MobilePanelTransition,
  type MobilePanelTransitionEvent,
} from "./panel-motion";

export interface Cell<Value> {
  get(): Value;
  set(value: Value): void;
}

/**
 * The strip of panels where its motion runs: on a phone the thread that follows the finger, in a page the only one.
 * Everything here is called there.
 */
export interface PanelStrip {
  motion: Cell<MobilePanelMotionState>;
  position: Cell<number>;
  /** The choice whose panel was last reported as reached. */
  reportedRevision: Cell<number>;
  /** While true, no swipe opens a panel. */
  openGesturesBlocked: Cell<boolean>;
  slideTo(position: number): void;
  stop(): void;
}

function apply(strip: PanelStrip, { state, animationTarget, commit }: MobilePanelTransition): MobilePanelCommit | null {
  "worklet";
  if (state === strip.motion.get()) return null;
  strip.motion.set(state);
  if (animationTarget) strip.slideTo(getMobilePanelAnchor(animationTarget));
  return commit ?? null;
}

export function sendToPanels(strip: PanelStrip, event: MobilePanelTransitionEvent): void {
  "worklet";
  apply(strip, transitionMobilePanel(strip.motion.get(), event));
}

/** The finger takes over. Gives the revision that names this drag, or -1 where the strip is not free. */
export function beginPanelGesture(strip: PanelStrip, origin: MobilePanelTarget): number {
  "worklet";
  if (!canBeginMobilePanelGesture(strip.motion.get(), origin, strip.position.get())) return -1;
  sendToPanels(strip, { type: "gesture.begin", origin });
  strip.stop();
  return strip.motion.get().gesture?.startedRevision ?? -1;
}

export function updatePanelGesture(strip: PanelStrip, startedRevision: number, position: number): boolean {
  "worklet";
  if (!isMobilePanelGestureCurrent(strip.motion.get(), startedRevision)) return false;
  strip.position.set(Math.min(1, Math.max(-1, position)));
  return true;
}

/** Slides on to the panel, or back. Gives what the app has to be asked for, if the panel changes. */
export function finishPanelGesture(
  strip: PanelStrip,
  finish: { startedRevision: number; target: MobilePanelTarget; success: boolean },
): MobilePanelCommit | null {
  "worklet";
  return apply(strip, transitionMobilePanel(strip.motion.get(), { type: "gesture.finish", ...finish }));
}

/**
 * To be called whenever the strip has moved or changed its mind. Gives a choice once its panel is reached: each one
 * once, also where the strip never had to move, since the app may have left a panel's choice and come back to it.
 */
export function settlePanels(strip: PanelStrip): MobilePanelSelection | null {
  "worklet";
  const position = strip.position.get();
  sendToPanels(strip, { type: "position.changed", position });
  const state = strip.motion.get();
  const { target, revision } = state;
  if (revision === strip.reportedRevision.get() || !isMobilePanelAtRest(state, position)) return null;
  strip.reportedRevision.set(revision);
  return { target, revision };
}
