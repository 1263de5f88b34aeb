/*
 * Tests the parts of the grid terminal, from the colours of one cell up to a whole GridTerminal.
 * The tests of rows, words and scrolling write text into a headless emulator and read back what
 * its buffer became, so their expected columns and rows follow from real parsing. Painting is
 * tested without a screen: frames are kept in an array and run by hand, or stood in for by timers.
 * Where writing takes time, the tests wait until the expected state is reached.
 */
import { expect, test, vi } from "vitest";
import { TerminalInputModeTracker } from "../input/input-mode-tracker";
import { resolveTerminalWordSelection } from "../touch/terminal-selection";
import { buildRows } from "./build-rows";
import { createTerminalCellStyleResolver } from "./cell-styles";
import { GridTerminal } from "./grid-terminal";
import { createNativeHeadlessTerminal } from "./headless-terminal";
import { createNativeTerminalOutputDrain } from "./output-drain";
import { createNativeTerminalScreenModel } from "./screen-model";

// The width rules read their table from where the memory begins, but Node puts small buffers together into one.
vi.hoisted(() => (Buffer.poolSize = 0));

/**
 * Red is the one palette colour named here, and the case with colour 1 below expects exactly it.
 */
const theme = { background: "#000000", foreground: "#ffffff", red: "#ff0000" };
const resolver = createTerminalCellStyleResolver(theme);

// The expected colours follow from the 256-colour palette. 196 is 16 + 36 × 5, the cube's full
// red, and 244 is the grey 8 + 10 × (244 - 232) = 128. 300 lies past the end of the palette and
// falls back to the foreground.
test.each([
  [{ fgMode: 2, fg: 196 }, { color: "rgb(255, 0, 0)" }],
  [{ fgMode: 2, fg: 244 }, { color: "rgb(128, 128, 128)" }],
  [{ fgMode: 3, fg: 0xff8000 }, { color: "rgb(255, 128, 0)" }],
  [{ fgMode: 1, fg: 1 }, { color: "#ff0000" }],
  [{ fgMode: 2, fg: 300 }, { color: "#ffffff" }],
  [{ inverse: true }, { color: "#000000", backgroundColor: "#ffffff" }],
  [
    { bgMode: 3, bg: 0, underline: true, dim: true },
    { color: "#ffffff", opacity: 0.65, textDecorationLine: "underline" },
  ],
])("a cell with %j is drawn with %j", (cell, style) => {
  const resolved = resolver.resolve({ char: "x", ...cell });
  expect(resolved.style).toMatchObject(style);
  // Another letter with the same attributes has to give the very same object, not just an equal
  // one.
  expect(resolver.resolve({ char: "y", ...cell })).toBe(resolved);
});

test("letters of other widths stand in boxes of their own, and lines are drawn as shapes", async () => {
  const terminal = createNativeHeadlessTerminal({ rows: 1, cols: 12, scrollbackLines: 0 });
  await terminal.write("ab漢c──═\x1b[31mred");
  const { grid } = createNativeTerminalScreenModel({ terminal }).sync({ visibleRows: 1 }).viewport;
  const range = { start: { row: 5, col: 0 }, end: { row: 5, col: 0 } };
  // Rows of the selection are counted in the buffer, so with a first row of 5 the range falls on
  // the only row of the grid. Its end is included: from column 0 to column 0 is one cell.
  const selection = { range, firstRow: 5, backgroundColor: "yellow", foregroundColor: "black" };
  const [row] = buildRows({ grid, resolver });
  const [selected] = buildRows({ grid, resolver, selection });
  const describe = (runs: typeof row extends undefined ? never : NonNullable<typeof row>["runs"]) =>
    runs.map(({ text, cellCount, renderKind }) => [text, cellCount, renderKind === "text"]);
  // The cells add up to the 12 columns: 2 + 2 + 1 + 2 + 1 + 3 are 11, and the last run is the
  // blank that is left. The single lines are joined into one shape, while the double line stays
  // text.
  expect(describe(row!.runs)).toEqual([
    ["ab", 2, true],
    ["漢", 2, true],
    ["c", 1, true],
    ["──", 2, false],
    ["═", 1, true],
    ["red", 3, true],
    [" ", 1, true],
  ]);
  // The selection cuts the run "ab" in two, since only its first cell is coloured.
  expect(selected!.runs[0]).toMatchObject({ text: "a", style: { backgroundColor: "yellow" } });
  // The text is the same in both rows, so the hash has to take in the selection as well.
  expect(selected!.hash).not.toBe(row!.hash);
});

test("a word is selected whole, whichever half of a wide letter is pressed", async () => {
  const terminal = createNativeHeadlessTerminal({ rows: 1, cols: 12, scrollbackLines: 0 });
  await terminal.write("a 報告.md b");
  const select = (col: number) => resolveTerminalWordSelection({ terminal, coordinate: { row: 0, col } });
  // The wide letters take columns 2 to 3 and 4 to 5, and ".md" takes 6 to 8. Columns 3 and 5 are
  // therefore second halves, and the end column 8 is part of the word.
  for (const col of [2, 3, 5, 8]) expect(select(col)).toEqual({ start: { row: 0, col: 2 }, end: { row: 0, col: 8 } });
  // Column 9 is the space after the word.
  expect(select(9)).toBeNull();
});

test("follows the newest rows until someone scrolls back", async () => {
  const terminal = createNativeHeadlessTerminal({ rows: 3, cols: 4, scrollbackLines: 50 });
  const model = createNativeTerminalScreenModel({ terminal });
  // Writes the numbers from the first up to, but not including, the second. Each comes after a
  // line break, so row 0 stays empty and row 4 holds "4".
  const write = (from: number, to: number) =>
    terminal.write(Array.from({ length: to - from }, (_, index) => `\r\n${from + index}`).join(""));
  const read = ({ viewport, scroll }: ReturnType<typeof model.sync>) => [
    scroll.mode,
    ...viewport.grid.map((row) =>
      row
        .map(({ char }) => char)
        .join("")
        .trim(),
    ),
  ];
  await write(1, 9);
  expect(read(model.sync({ visibleRows: 3 }))).toEqual(["following", "6", "7", "8"]);
  // With room for two of the three rows, the view keeps to the end where the cursor is.
  expect(read(model.sync({ visibleRows: 2 }))).toEqual(["following", "7", "8"]);
  // The view began at row 6, and two rows back is row 4.
  expect(read(model.scrollUp({ rows: 2, visibleRows: 3 }))).toEqual(["scrolled", "4", "5", "6"]);
  await write(9, 12);
  // The three new lines fit in the scrollback, so row 4 still holds the same text and the view
  // stands still.
  expect(read(model.sync({ visibleRows: 3 }))).toEqual(["scrolled", "4", "5", "6"]);
  // Going 99 rows down leads past the newest rows, which ends the scrolling and makes the view
  // follow again.
  expect(read(model.scrollDown({ rows: 99, visibleRows: 3 }))).toEqual(["following", "9", "10", "11"]);
});

test("output is painted once a frame, and a new picture only when it is whole", async () => {
  const written: string[] = [];
  const frames: (() => void)[] = [];
  const onPaint = vi.fn<() => void>();
  const drain = createNativeTerminalOutputDrain({
    write: async (text) => void written.push(text),
    getViewportState: () => {},
    onPaint,
    onFellBehind: () => {},
    // The new length of the array serves as the frame's number.
    scheduleFrame: (run) => frames.push(run),
    cancelFrame: () => void frames.pop(),
  });
  for (const text of "abc") drain.enqueueText(text);
  await vi.waitFor(() => expect(written.join("")).toBe("abc"));
  // Three pieces were written, but they share one frame.
  expect(frames).toHaveLength(1);
  const picture = "x".repeat(50_000);
  drain.restoreText(picture);
  // This frame comes due while the picture is still being drawn, so it has to pass without
  // painting.
  frames.pop()!();
  expect(onPaint).not.toHaveBeenCalled();
  // A reset goes ahead of the picture, so nothing of "abc" shows through it.
  await vi.waitFor(() => expect(written.join("")).toBe(`abc\x1bc${picture}`));
  frames.pop()!();
  expect(onPaint).toHaveBeenCalledOnce();
  drain.enqueueText("d");
  drain.dispose();
  // Nothing is awaited after the last text, so no write has settled yet, and no frame may be left
  // waiting.
  expect(frames).toHaveLength(0);
});

test("input modes are known before anything is painted, also from a sequence that comes in two pieces", () => {
  const tracker = new TerminalInputModeTracker();
  // The sequence breaks off inside the number 2004. The first piece changes nothing, but it has to
  // be remembered for the second, which completes it and sets mode 1 as well.
  expect(tracker.feed("text\x1b[?20")).toEqual({ changed: false });
  expect(tracker.feed("04;1h")).toEqual({ changed: true });
  expect(tracker.getState()).toEqual({ bracketedPaste: true, applicationCursorKeys: true });
  // Turning one mode off must leave the other as it is.
  tracker.feed("\x1b[?1l");
  expect(tracker.getState()).toEqual({ bracketedPaste: true, applicationCursorKeys: false });
});

test("what is typed or pasted brings the newest output back into view", async () => {
  const onInput = vi.fn<(text: string) => void>();
  const props = {
    streamKey: "a",
    supportsTerminalInputModeReplay: true,
    xtermTheme: {},
    scrollbackLines: 9,
    fontSize: 12,
    onInput,
  };
  // Node's timers are objects. Number gives their id, which clearTimeout takes too.
  const frames = {
    request: (run: () => void) => Number(setTimeout(run)),
    cancel: (frame: number) => clearTimeout(frame),
  };
  const terminal = new GridTerminal(props, frames);
  const stop = terminal.start(props);
  terminal.write(new TextEncoder().encode("a\r\nb\r\nc\r\nd"));
  const mode = () => terminal.store.getState().screen?.scroll.mode;
  // The output is taken in only after a while, so scrolling is tried again until there is a row to
  // go back to.
  await vi.waitFor(() => {
    terminal.scroll(1);
    expect(mode()).toBe("scrolled");
  });
  terminal.type("x");
  expect(mode()).toBe("following");
  terminal.scroll(1);
  terminal.paste("y");
  expect(mode()).toBe("following");
  // Each text is passed on once, and returning to the bottom sends nothing of its own.
  expect(onInput.mock.calls).toEqual([["x"], ["y"]]);
  stop();
});
