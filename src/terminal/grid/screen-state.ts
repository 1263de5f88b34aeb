import type { TerminalCell, TerminalCursor, TerminalState } from "@/protocol/terminal-records";

/** The rows that can be seen. Rows count from the oldest line that there is. */
export interface TerminalViewportState {
  rows: number;
  cols: number;
  firstRow: number;
  oldestRow: number;
  newestRow: number;
  grid: TerminalCell[][];
  /** Within the viewport. */
  cursor: Pick<TerminalCursor, "row" | "col" | "hidden">;
}

interface RowSpan {
  firstRow: number;
  lastRow: number;
}

export interface TerminalScreenState {
  viewport: TerminalViewportState;
  scroll: {
    mode: "following" | "scrolled";
    firstRow: number;
    visibleRows: number;
    oldestRow: number;
    newestRow: number;
    currentViewport: RowSpan;
    /** The rows that show the newest output. */
    bottomViewport: RowSpan;
  };
}

/** A snapshot without its history, to be seen before an emulator has taken it in. */
export function viewportStateFromSnapshot({ grid, cols, cursor }: TerminalState): TerminalViewportState {
  const newestRow = Math.max(0, grid.length - 1);
  return { rows: grid.length, cols, firstRow: 0, oldestRow: 0, newestRow, grid, cursor };
}

export function screenStateFromViewport(viewport: TerminalViewportState): TerminalScreenState {
  const { firstRow, oldestRow, newestRow, grid } = viewport;
  const span = { firstRow, lastRow: Math.min(newestRow, firstRow + Math.max(1, grid.length) - 1) };
  const scroll = { mode: "following" as const, firstRow, visibleRows: grid.length, oldestRow, newestRow };
  return { viewport, scroll: { ...scroll, currentViewport: span, bottomViewport: span } };
}
