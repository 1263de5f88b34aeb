import type { MobilePanelSelection, MobilePanelTarget } from "@/panels/panel-state/panel-state";

/**
 * A compact screen is a strip of three places, side by side: the agent list at -1, the agent at 0 and the file explorer
 * at 1. Buttons, a finger and running animations all move it, on two threads of a phone; these pure steps keep them from
 * contradicting each other. Each step gives back the very same state when it changes nothing.
 */
export interface MobilePanelMotionState extends MobilePanelSelection {
  /** The drag under way, by the revision of the choice that it began at. */
  gesture: { startedRevision: number } | null;
  /** Where the strip is heading, or rests. */
  motionTarget: MobilePanelTarget;
  /** Where it came to rest last. */
  settledTarget: MobilePanelTarget;
}

export type MobilePanelTransitionEvent =
  | { type: "command"; selection: MobilePanelSelection }
  | { type: "gesture.begin"; origin: MobilePanelTarget }
  | { type: "gesture.finish"; startedRevision: number; success: boolean; target: MobilePanelTarget }
  /** The result of a drag was not taken over. */
  | { type: "commit.refused"; startedRevision: number }
  | { type: "position.changed"; position: number };

/** Asks for a new choice, as long as the one that the drag began at still stands. */
export interface MobilePanelCommit {
  startedRevision: number;
  target: MobilePanelTarget;
}

export interface MobilePanelTransition {
  state: MobilePanelMotionState;
  animationTarget?: MobilePanelTarget;
  commit?: MobilePanelCommit;
}

const SETTLE_TOLERANCE = 0.002;

export function createMobilePanelMotionState(selection: MobilePanelSelection): MobilePanelMotionState {
  return { ...selection, gesture: null, motionTarget: selection.target, settledTarget: selection.target };
}

export function getMobilePanelAnchor(panel: MobilePanelTarget): -1 | 0 | 1 {
  "worklet";
  if (panel === "agent-list") return -1;
  return panel === "file-explorer" ? 1 : 0;
}

function isAtAnchor(panel: MobilePanelTarget, position: number): boolean {
  "worklet";
  return Math.abs(position - getMobilePanelAnchor(panel)) <= SETTLE_TOLERANCE;
}

function isSettledAt(state: MobilePanelMotionState, panel: MobilePanelTarget): boolean {
  "worklet";
  const { gesture, target, motionTarget, settledTarget } = state;
  return !gesture && target === panel && motionTarget === panel && settledTarget === panel;
}

export function canBeginMobilePanelGesture(
  state: MobilePanelMotionState,
  origin: MobilePanelTarget,
  position: number,
): boolean {
  "worklet";
  return isSettledAt(state, origin) && isAtAnchor(origin, position);
}

export function isMobilePanelGestureCurrent(state: MobilePanelMotionState, startedRevision: number): boolean {
  "worklet";
  return state.revision === startedRevision && state.gesture?.startedRevision === startedRevision;
}

/** Whether the strip stands still where the last choice wants it. */
export function isMobilePanelAtRest(state: MobilePanelMotionState, position: number): boolean {
  "worklet";
  return !state.gesture && state.motionTarget === state.target && isAtAnchor(state.target, position);
}

export function transitionMobilePanel(
  state: MobilePanelMotionState,
  event: MobilePanelTransitionEvent,
): MobilePanelTransition {
  "worklet";
  switch (event.type) {
    case "command": {
      const { selection } = event;
      if (selection.revision <= state.revision) return { state };
      const next = { ...state, ...selection, gesture: null, motionTarget: selection.target };
      return state.motionTarget === selection.target
        ? { state: next }
        : { state: next, animationTarget: selection.target };
    }
    case "gesture.begin":
      if (!isSettledAt(state, event.origin)) return { state };
      return { state: { ...state, gesture: { startedRevision: state.revision } } };
    case "gesture.finish": {
      const { startedRevision, success } = event;
      if (!isMobilePanelGestureCurrent(state, startedRevision)) return { state };
      const target = success ? event.target : state.target;
      const next = { state: { ...state, gesture: null, motionTarget: target }, animationTarget: target };
      return target === state.target ? next : { ...next, commit: { startedRevision, target } };
    }
    case "commit.refused":
      if (state.gesture || state.revision !== event.startedRevision || state.motionTarget === state.target)
        return { state };
      return { state: { ...state, motionTarget: state.target }, animationTarget: state.target };
    default:
      if (state.settledTarget === state.target || !isMobilePanelAtRest(state, event.position)) return { state };
      return { state: { ...state, settledTarget: state.target } };
  }
}

/** Where the two side panels stand, and how dark it is behind them. */
export function getMobilePanelFrame(position: number, width: number) {
  "worklet";
  const at = Math.min(1, Math.max(-1, position));
  return {
    leftBackdropOpacity: Math.max(0, -at),
    leftTranslateX: Math.max(-1, -at - 1) * width,
    rightBackdropOpacity: Math.max(0, at),
    rightTranslateX: Math.min(1, 1 - at) * width,
  };
}
