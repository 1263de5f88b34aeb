/*
 * Computes which buffer rows are in view and reads them into a plain state for drawing. A single
 * number remembers where someone scrolled to, and null stands for following. Each move changes
 * that number and then reads again, and it is the reading that keeps it within bounds and may turn
 * it back to null.
 */
import { readTerminalLine } from "@/protocol/read-terminal-line";
import type { NativeHeadlessTerminal } from "./headless-terminal";
import type { TerminalScreenState } from "./screen-state";

/** Which rows of an emulator can be seen: the newest, until someone scrolls back. */
export function createNativeTerminalScreenModel({ terminal }: { terminal: NativeHeadlessTerminal }) {
  /** Null while following. */
  let scrolledTo: number | null = null;

  function read(visibleRows: number): TerminalScreenState {
    const { active } = terminal.buffer;
    const { rows, cols, oldestRow, newestRow } = terminal.getBufferBounds();
    // The top row of the emulator's screen: with 3 rows and a newest row of 8 it is 6. If only 2
    // rows are visible, a cursor on the last line moves the view down to 7, while a cursor on the
    // first line leaves it at 6.
    const screenRow = newestRow - rows + 1;
    // Where there is room for only a part of the screen, it is the part that is being written in.
    const bottom = screenRow + Math.max(0, Math.min(rows - visibleRows, active.cursorY - visibleRows + 1));
    // Reaching the bottom means following again. This comes before the first row is chosen, so a
    // number such as 103 with a bottom of 9 never gets used.
    if (scrolledTo !== null && scrolledTo >= bottom) scrolledTo = null;
    const firstRow = scrolledTo === null ? bottom : Math.max(oldestRow, scrolledTo);
    const lastRow = Math.min(newestRow, firstRow + visibleRows - 1);
    const grid = Array.from({ length: Math.max(0, lastRow - firstRow + 1) }, (_, index) =>
      readTerminalLine(active, firstRow + index, cols),
    );
    const row = active.baseY + active.cursorY - firstRow;
    const hidden = terminal.isCursorHidden || row < 0 || row >= grid.length;
    const bounds = { firstRow, oldestRow, newestRow };
    return {
      viewport: { rows: grid.length, cols, ...bounds, grid, cursor: { row, col: active.cursorX, hidden } },
      scroll: {
        mode: scrolledTo === null ? "following" : "scrolled",
        visibleRows,
        ...bounds,
        currentViewport: { firstRow, lastRow },
        bottomViewport: { firstRow: bottom, lastRow: Math.min(newestRow, bottom + visibleRows - 1) },
      },
    };
  }
  function scroll(rows: number, visibleRows: number): TerminalScreenState {
    // Counts from the row that is shown now, so it also works while following: from row 6, two
    // rows up give 4. The second read then applies the bounds to the new number.
    scrolledTo = Math.max(0, read(visibleRows).viewport.firstRow + rows);
    return read(visibleRows);
  }

  return {
    sync: ({ visibleRows }: { visibleRows: number }) => read(visibleRows),
    scrollUp: ({ rows, visibleRows }: { rows: number; visibleRows: number }) => scroll(-rows, visibleRows),
    scrollDown: ({ rows, visibleRows }: { rows: number; visibleRows: number }) => scroll(rows, visibleRows),
    returnToBottom({ visibleRows }: { visibleRows: number }) {
      scrolledTo = null;
      return read(visibleRows);
    },
    // Goes back to following without reading, so the caller has to sync to get the new state.
    reset(): void {
      scrolledTo = null;
    },
  };
}
