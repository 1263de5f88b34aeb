export const TERMINAL_GESTURE_LONG_PRESS_MS = 450;
/** A finger never keeps quite still. */
export const TERMINAL_GESTURE_TAP_TOLERANCE_PX = 8;

/**
 * What a touch is about: "scroll" along the lines' order, "select" after a long press or with a selection there, "aside"
 * for a drag that belongs to the panels beside the terminal.
 */
export function classifyTerminalGestureIntent({
  status,
  dx,
  dy,
  elapsedMs = 0,
}: {
  status: "pressing" | "selecting";
  dx: number;
  dy: number;
  vx?: number;
  vy?: number;
  elapsedMs?: number;
}): "tap" | "scroll" | "select" | "aside" {
  if (Math.hypot(dx, dy) <= TERMINAL_GESTURE_TAP_TOLERANCE_PX) return "tap";
  if (status === "selecting" || elapsedMs >= TERMINAL_GESTURE_LONG_PRESS_MS) return "select";
  return Math.abs(dy) >= Math.abs(dx) ? "scroll" : "aside";
}

export interface TerminalScrollGesture {
  lastDy: number;
  /** The part of a row that the finger has gone besides. */
  rowRemainder: number;
  didScroll: boolean;
}

export const restingScrollGesture: TerminalScrollGesture = { lastDy: 0, rowRemainder: 0, didScroll: false };

/** `rowDelta` is how many rows to go up, towards older ones. */
export function advanceTerminalScrollGesture({
  state,
  currentDy,
  cellHeight,
}: {
  state: TerminalScrollGesture;
  currentDy: number;
  cellHeight: number;
}): TerminalScrollGesture & { rowDelta: number } {
  const rows = state.rowRemainder + (currentDy - state.lastDy) / cellHeight;
  const rowDelta = Math.trunc(rows) || 0;
  return {
    lastDy: currentDy,
    rowRemainder: rows - rowDelta,
    didScroll: state.didScroll || rowDelta !== 0,
    rowDelta,
  };
}

/** A tap brings the keyboard, unless someone is reading older lines, or takes away what was selected. */
export function resolveTerminalGestureReleaseAction({
  status,
  startedWithSelection,
  didScroll,
  movedBeyondTapTolerance,
  pressDurationMs,
  longPressMs,
  scrollMode,
}: {
  status: "idle" | "pressing" | "selecting";
  startedWithSelection: boolean;
  didScroll: boolean;
  movedBeyondTapTolerance: boolean;
  pressDurationMs: number;
  longPressMs: number;
  scrollMode: "following" | "scrolled";
}): "select" | "focus" | "clear" | "none" {
  if (didScroll || movedBeyondTapTolerance || status === "idle") return "none";
  if (startedWithSelection) return "clear";
  if (status === "selecting") return "none";
  if (pressDurationMs >= longPressMs) return "select";
  return scrollMode === "following" ? "focus" : "none";
}
