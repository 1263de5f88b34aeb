/*
 * Turns the touches of one finger into scrolling, selecting or a sideways swipe. A touch begins as
 * "pressing" with a timer running; whichever comes first, the end of the timer or a move that is
 * more than a tap, settles its intent until the finger lifts. Moves then go to the scroll gesture
 * or to the selection model, and a swipe is judged only at the end. `letGo` resets the touch and
 * the scroll state between gestures.
 */
import type { Terminal } from "@xterm/xterm";
import {
  advanceTerminalScrollGesture,
  classifyTerminalGestureIntent,
  restingScrollGesture,
  TERMINAL_GESTURE_LONG_PRESS_MS,
} from "../touch/terminal-gestures";
import {
  createTerminalSelectionModel,
  hitTestTerminalSelectionCell,
  resolveTerminalWordSelection,
  type TerminalSelectionRange,
} from "../touch/terminal-selection";

const SWIPE_LENGTH = 60;

interface Touching {
  x: number;
  y: number;
  intent: "pressing" | "scroll" | "select" | "aside";
  timer: ReturnType<typeof setTimeout>;
}

/** Lets a finger scroll, and select after a long press. The emulator itself knows only the mouse. */
export function followTerminalTouches(
  terminal: Terminal,
  {
    measureCell: cell,
    onSwipe,
  }: {
    measureCell: () => { width: number; height: number } | null;
    onSwipe?: ((direction: "left" | "right") => void) | undefined;
  },
): void {
  const element = terminal.element!;
  const selection = createTerminalSelectionModel();
  let touching: Touching | null = null;
  let scrolling = restingScrollGesture;

  // Taken anew for each use, since output makes the buffer longer while a finger is down. Rows
  // count from the oldest line kept, not from the top of the view.
  const bounds = () => {
    const { length } = terminal.buffer.active;
    return { rows: terminal.rows, cols: terminal.cols, oldestRow: 0, newestRow: length - 1 };
  };
  function findCell({ clientX, clientY }: Touch) {
    const size = cell();
    const screen = element.querySelector(".xterm-screen")?.getBoundingClientRect();
    if (!size || !screen) return null;
    return hitTestTerminalSelectionCell({
      point: { x: clientX - screen.left, y: clientY - screen.top },
      metrics: { cellWidth: size.width, cellHeight: size.height },
      viewport: { firstRow: terminal.buffer.active.viewportY, rows: terminal.rows, cols: terminal.cols },
    });
  }
  function show(range: TerminalSelectionRange | null) {
    if (!range) return terminal.clearSelection();
    const { start, end } = range;
    // The emulator wants a length, and `end` is part of the range, hence the 1. With 80 columns,
    // from column 70 of one row to column 9 of the next is 80 + 9 - 70 + 1 = 20 cells.
    terminal.select(start.col, start.row, (end.row - start.row) * terminal.cols + end.col - start.col + 1);
  }
  function beginSelection(touch: Touch) {
    const coordinate = findCell(touch);
    if (!coordinate || !touching) return;
    touching.intent = "select";
    // A press on a word selects all of it at once; elsewhere the selection begins with the single
    // cell.
    const word = resolveTerminalWordSelection({ terminal, coordinate });
    selection.begin({ coordinate: word?.start ?? coordinate, bounds: bounds() });
    show(selection.update({ coordinate: word?.end ?? coordinate, bounds: bounds() }).range);
  }
  function scroll(touch: Touch, dy: number) {
    const height = cell()?.height;
    if (!height) return;
    // `dy` is the whole way since the touch began, not since the last move, so the state has to be
    // carried from one move to the next.
    const { rowDelta, ...state } = advanceTerminalScrollGesture({
      state: scrolling,
      currentDy: dy,
      cellHeight: height,
    });
    scrolling = state;
    if (rowDelta === 0) return;
    if (terminal.buffer.active.type === "normal") return terminal.scrollLines(-rowDelta);
    // A full-screen program scrolls by itself, when it is told of a wheel.
    const { clientX, clientY } = touch;
    // Mode 1 counts in lines, so the program gets the same number of rows, in the same direction,
    // as `scrollLines` would move.
    const wheel = { deltaY: -rowDelta, deltaMode: 1, clientX, clientY, bubbles: true, cancelable: true };
    element.dispatchEvent(new WheelEvent("wheel", wheel));
  }
  function letGo() {
    clearTimeout(touching?.timer);
    touching = null;
    scrolling = restingScrollGesture;
  }

  element.addEventListener(
    "touchstart",
    (event) => {
      letGo();
      // A second finger ends the gesture of the first: `letGo` has already run, and moves are
      // ignored until a new touch begins.
      const [touch, another] = event.touches;
      if (!touch || another) return;
      const timer = setTimeout(() => beginSelection(touch), TERMINAL_GESTURE_LONG_PRESS_MS);
      touching = { x: touch.clientX, y: touch.clientY, intent: "pressing", timer };
    },
    { passive: true },
  );
  element.addEventListener(
    "touchmove",
    (event) => {
      const [touch] = event.touches;
      if (!touch || !touching) return;
      const [dx, dy] = [touch.clientX - touching.x, touch.clientY - touching.y];
      if (touching.intent === "pressing") {
        const intent = classifyTerminalGestureIntent({ status: "pressing", dx, dy });
        if (intent === "tap") return;
        // Otherwise the long press would still fire and turn a scroll into a selection.
        clearTimeout(touching.timer);
        touching.intent = intent;
      }
      if (touching.intent === "scroll") scroll(touch, dy);
      const coordinate = touching.intent === "select" && findCell(touch);
      if (coordinate) show(selection.update({ coordinate, bounds: bounds() }).range);
      // Keeps the page from moving along, which works only because the listener is not passive. A
      // finger gone aside is left to the browser.
      if (touching.intent !== "aside") event.preventDefault();
    },
    { passive: false },
  );
  element.addEventListener("touchend", (event) => {
    // The mouse events that browsers make of a touch would take the selection away again.
    if (touching?.intent === "select") event.preventDefault();
    // From 200 to 130 is -70, long enough for a swipe to the left. This needs the starting point,
    // so `letGo` comes last.
    const dx = touching?.intent === "aside" ? event.changedTouches[0]!.clientX - touching.x : 0;
    if (Math.abs(dx) >= SWIPE_LENGTH) onSwipe?.(dx < 0 ? "left" : "right");
    letGo();
  });
  element.addEventListener("touchcancel", letGo);
}
