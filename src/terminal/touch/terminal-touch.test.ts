/*
 * Puts the touch rules through worked cases without an emulator or a screen: reading and choosing
 * text in a small fake buffer, moving a selection, turning a drag into rows, and deciding what a
 * touch means. The selection model keeps its state between calls, and the scroll state is passed
 * from step to step, so in those tests the order of the calls matters.
 */
import { expect, test } from "vitest";
import {
  advanceTerminalScrollGesture,
  classifyTerminalGestureIntent,
  resolveTerminalGestureReleaseAction,
  restingScrollGesture,
} from "./terminal-gestures";
import {
  createTerminalSelectionModel,
  readTerminalSelection,
  resolveTerminalWordSelection,
  type ReadableTerminal,
} from "./terminal-selection";

/** Lines of plain letters. One that begins with ">" goes on from the last. */
function show(...lines: string[]): ReadableTerminal {
  const getLine = (row: number) => {
    const line = lines[row];
    if (line === undefined) return undefined;
    // Filled up to 12 cells, as an emulator's row has blanks after its text. Reading past them
    // gives "", which ends a word.
    const text = line.replace(/^>/, "").padEnd(12);
    return {
      isWrapped: line.startsWith(">"),
      translateToString: (_trim?: boolean, from?: number, to?: number) => text.slice(from, to),
    };
  };
  return { buffer: { active: { getLine } } };
}

test("a selection takes whole words, and joins what only went on in the next row", () => {
  const terminal = show("see src/a.ts", ">:12 now", "done");
  const word = resolveTerminalWordSelection({ terminal, coordinate: { row: 0, col: 6 } });
  // "src/a.ts" fills columns 4 to 11, both included. The word stops at the row's edge, although
  // the next row goes on with ":12".
  expect(word).toEqual({ start: { row: 0, col: 4 }, end: { row: 0, col: 11 } });
  expect(resolveTerminalWordSelection({ terminal, coordinate: { row: 0, col: 3 } })).toBeNull();
  // Row 1 is wrapped, so it joins without a break. Row 2 is not, so the blanks after "now" go and
  // a line break comes in.
  expect(readTerminalSelection(terminal, { start: word!.start, end: { row: 2, col: 3 } })).toBe(
    "src/a.ts:12 now\ndone",
  );
});

test("a selection may grow either way from where it began, and goes with its lines", () => {
  const bounds = { rows: 5, cols: 10, oldestRow: 0, newestRow: 20 };
  const model = createTerminalSelectionModel();
  const begin = { row: 7, col: 4 };
  model.begin({ coordinate: begin, bounds });
  const up = model.update({ coordinate: { row: 5, col: 99 }, bounds });
  // Column 99 is cut to 9, the last of 10. The finger is now above the start, so the two ends
  // change places.
  expect(up.range).toEqual({ start: { row: 5, col: 9 }, end: begin });
  // The very same object comes back when nothing has changed, so callers can compare by identity.
  expect(model.update({ coordinate: { row: 5, col: 99 }, bounds })).toBe(up);
  expect(model.update({ coordinate: { row: 8, col: 0 }, bounds }).range?.start).toEqual(begin);
  // The selection starts in row 7, past the newest row 3, so it is dropped and not squeezed into
  // what is left.
  expect(model.sync({ bounds: { ...bounds, newestRow: 3 } }).range).toBeNull();
});

test("a drag scrolls whole rows and loses no part of one", () => {
  let state = { ...restingScrollGesture, rowDelta: 0 };
  const rows = [11, 22, 33, 64, 32].map((currentDy) => {
    state = advanceTerminalScrollGesture({ state, currentDy, cellHeight: 16 });
    return state.rowDelta;
  });
  // At 16 pixels a row, 11 gives 0.6875 and no row; 22 makes 1.375, so one row, and 0.375 is kept;
  // 33 makes 1.0625; 64 makes exactly 2; going back to 32 gives -2.
  expect(rows).toEqual([0, 1, 1, 2, -2]);
});

test("a touch is a tap, a scroll, a selection, or none of the terminal's business", () => {
  const moved = [
    { dx: 3, dy: 4 },
    { dx: 3, dy: 30 },
    { dx: 30, dy: 3 },
    { dx: 30, dy: 3, elapsedMs: 900 },
  ];
  const intents = moved.map((move) => classifyTerminalGestureIntent({ status: "pressing", ...move }));
  // The first move is 5 pixels long, within the tolerance of 8. The last equals the third but for
  // its 900 ms, past the 450 of a long press.
  expect(intents).toEqual(["tap", "scroll", "aside", "select"]);
  const tap = {
    status: "pressing" as const,
    startedWithSelection: false,
    didScroll: false,
    movedBeyondTapTolerance: false,
    pressDurationMs: 80,
    longPressMs: 450,
    scrollMode: "following" as const,
  };
  // Each entry changes one condition of a plain tap, so each differing result comes from that
  // condition alone.
  const changes = [{}, { startedWithSelection: true }, { didScroll: true }, { scrollMode: "scrolled" as const }];
  const actions = changes.map((change) => resolveTerminalGestureReleaseAction({ ...tap, ...change }));
  expect(actions).toEqual(["focus", "clear", "none", "none"]);
});
