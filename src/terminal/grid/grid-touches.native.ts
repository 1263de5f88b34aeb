/*
 * Turns finger events on the grid into calls on a GridTerminal. One closure holds the state of the
 * touch under way: it is set up when the finger lands, settled as a scroll or a selection while it
 * moves, and read once more at release before it is wiped. The gesture helpers decide what a
 * movement means, while this code keeps the long-press timer and the order of steps. A caller
 * spreads the handlers on a view and calls the reset itself when the touch has to be forgotten,
 * for example on unmount.
 */
import { PanResponder, type GestureResponderEvent, type PanResponderGestureState } from "react-native";
import {
  advanceTerminalScrollGesture,
  classifyTerminalGestureIntent,
  resolveTerminalGestureReleaseAction,
  restingScrollGesture,
  TERMINAL_GESTURE_LONG_PRESS_MS,
  TERMINAL_GESTURE_TAP_TOLERANCE_PX,
} from "../touch/terminal-gestures";
import type { GridTerminal } from "./grid-terminal";

interface Point {
  x: number;
  y: number;
}

interface Touching {
  start: Point;
  startedAt: number;
  startedWithSelection: boolean;
  status: "pressing" | "selecting";
}

/**
 * Compares by size but keeps the sign: of -12 and 5 it gives -12.
 */
const larger = (one: number, other: number) => (Math.abs(one) > Math.abs(other) ? one : other);

/** How far the finger is from where it began. Either way of counting may lag behind. */
function measure({ nativeEvent }: GestureResponderEvent, { dx, dy }: PanResponderGestureState, start: Point): Point {
  return {
    x: start.x + larger(nativeEvent.locationX - start.x, dx),
    y: start.y + larger(nativeEvent.locationY - start.y, dy),
  };
}

/** Makes of a touch on the grid a tap, which brings the keyboard, a scroll or a selection. */
export function createGridTouches(terminal: GridTerminal) {
  // Null between touches, and also once a touch has become a scroll.
  let touching: Touching | null = null;
  let scrolling = restingScrollGesture;
  let hasMoved = false;
  let isScrolling = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const hasSelection = () => terminal.store.getState().selection !== null;
  const statusNow = () => (hasSelection() ? "selecting" : "pressing");

  function rest(): void {
    clearTimeout(timer);
    touching = null;
    scrolling = restingScrollGesture;
    hasMoved = false;
    isScrolling = false;
  }
  function select(point: Point): void {
    if (terminal.beginSelection(point) && touching) touching.status = "selecting";
  }
  function scroll(dy: number): void {
    const { cellHeight } = terminal;
    // Without a row height a distance cannot be turned into rows, so the gesture state stays as it
    // was.
    if (cellHeight <= 0) return;
    // The distance is counted from the start of the touch, not from the last move, so the state
    // that comes back has to be kept for the next call.
    const { rowDelta, ...state } = advanceTerminalScrollGesture({ state: scrolling, currentDy: dy, cellHeight });
    scrolling = state;
    terminal.scroll(rowDelta);
  }
  function begin({ nativeEvent: { locationX: x, locationY: y } }: GestureResponderEvent): void {
    rest();
    const status = statusNow();
    const startedWithSelection = status === "selecting";
    touching = { start: { x, y }, startedAt: Date.now(), startedWithSelection, status };
    // With a selection already there no timer is needed: the status is "selecting" from the start,
    // and a move extends that selection.
    if (startedWithSelection) return;
    timer = setTimeout(() => {
      if (touching?.status === "pressing") select({ x, y });
    }, TERMINAL_GESTURE_LONG_PRESS_MS);
  }

  function move(event: GestureResponderEvent, gesture: PanResponderGestureState): void {
    // Once true it stays true until the reset, so a finger that wanders off and comes back does
    // not count as still.
    hasMoved ||= Math.hypot(gesture.dx, gesture.dy) > TERMINAL_GESTURE_TAP_TOLERANCE_PX;
    // Has to come before the check on the touch, which is null while scrolling.
    if (isScrolling) return scroll(gesture.dy);
    if (!touching) return;
    const point = measure(event, gesture, touching.start);
    if (touching.status === "selecting") return terminal.updateSelection(point);
    const intent = classifyTerminalGestureIntent({
      status: "pressing",
      dx: point.x - touching.start.x,
      dy: point.y - touching.start.y,
      elapsedMs: Date.now() - touching.startedAt,
    });
    if (intent === "tap") return;
    // The movement has settled what this is, so the long press must not begin a selection later.
    clearTimeout(timer);
    if (intent === "scroll") {
      isScrolling = true;
      touching = null;
      scroll(gesture.dy);
    } else if (intent === "select") {
      // The selection begins where the finger landed and is then stretched to where it is now. If
      // it cannot begin, the status stays "pressing" and the next move tries again.
      select(touching.start);
      terminal.updateSelection(point);
    }
  }

  function release(event: GestureResponderEvent, gesture: PanResponderGestureState): void {
    const touch = touching;
    if (touch?.status === "selecting" && hasMoved) terminal.updateSelection(measure(event, gesture, touch.start));
    // Worked out before the reset, because it reads the state that the reset wipes. The local copy
    // of the touch outlives it for the selection below.
    const action = resolveTerminalGestureReleaseAction({
      status: touch?.status ?? "idle",
      startedWithSelection: touch?.startedWithSelection ?? false,
      didScroll: scrolling.didScroll,
      movedBeyondTapTolerance: hasMoved,
      pressDurationMs: touch ? Date.now() - touch.startedAt : 0,
      longPressMs: TERMINAL_GESTURE_LONG_PRESS_MS,
      scrollMode: terminal.store.getState().screen?.scroll.mode ?? "following",
    });
    rest();
    if (action === "select" && touch) select(touch.start);
    // Both actions end alike: the selection goes and the keyboard comes. After any other action
    // the keyboard is left alone.
    if (action !== "focus" && action !== "clear") return;
    terminal.clearSelection();
    terminal.input?.showKeyboard();
  }

  const { panHandlers } = PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onStartShouldSetPanResponderCapture: () => true,
    onMoveShouldSetPanResponderCapture: (_event, { dx, dy }) =>
      ["scroll", "select"].includes(classifyTerminalGestureIntent({ status: statusNow(), dx, dy })),
    onPanResponderGrant: begin,
    onPanResponderMove: move,
    onPanResponderRelease: release,
    onPanResponderTerminate: rest,
  });
  return { panHandlers, rest };
}
