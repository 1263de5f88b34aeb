/** A cell of a terminal's buffer, its scrollback included. */
export interface TerminalCellCoordinate {
  row: number;
  col: number;
}

/** Both ends are part of it, and `start` never lies behind `end`. */
export interface TerminalSelectionRange {
  start: TerminalCellCoordinate;
  end: TerminalCellCoordinate;
}

export interface TerminalBufferBounds {
  rows: number;
  cols: number;
  oldestRow: number;
  newestRow: number;
}

/** What is read of an emulator, be it one that draws or not. */
export interface ReadableTerminal {
  buffer: {
    active: {
      getLine: (
        row: number,
      ) =>
        | { isWrapped: boolean; translateToString: (trim?: boolean, from?: number, to?: number) => string }
        | undefined;
    };
  };
}

const isBefore = (one: TerminalCellCoordinate, other: TerminalCellCoordinate) =>
  one.row < other.row || (one.row === other.row && one.col < other.col);

const clamp = (value: number, lowest: number, highest: number) => Math.max(lowest, Math.min(highest, value));

interface SelectionSnapshot {
  range: TerminalSelectionRange | null;
}

/** One end stays where the selection began, the other goes with the finger. */
export function createTerminalSelectionModel() {
  let anchor: TerminalCellCoordinate | null = null;
  let snapshot: SelectionSnapshot = { range: null };

  function select(from: TerminalCellCoordinate, to: TerminalCellCoordinate): SelectionSnapshot {
    const { range } = snapshot;
    const [start, end] = isBefore(to, from) ? [to, from] : [from, to];
    const isSame = range && !isBefore(range.start, start) && !isBefore(start, range.start) && !isBefore(range.end, end);
    if (isSame && !isBefore(end, range.end)) return snapshot;
    return (snapshot = { range: { start, end } });
  }
  function fit({ row, col }: TerminalCellCoordinate, { oldestRow, newestRow, cols }: TerminalBufferBounds) {
    return { row: clamp(row, oldestRow, newestRow), col: clamp(col, 0, cols - 1) };
  }
  function clear(): SelectionSnapshot {
    anchor = null;
    return snapshot.range ? (snapshot = { range: null }) : snapshot;
  }

  return {
    begin({ coordinate, bounds }: { coordinate: TerminalCellCoordinate; bounds: TerminalBufferBounds }) {
      anchor = fit(coordinate, bounds);
      return select(anchor, anchor);
    },
    update({ coordinate, bounds }: { coordinate: TerminalCellCoordinate; bounds: TerminalBufferBounds }) {
      return anchor ? select(anchor, fit(coordinate, bounds)) : snapshot;
    },
    /** Lines may have gone, and columns. */
    sync({ bounds }: { bounds: TerminalBufferBounds }) {
      const { range } = snapshot;
      if (!range || !anchor) return snapshot;
      if (range.end.row < bounds.oldestRow || range.start.row > bounds.newestRow) return clear();
      anchor = fit(anchor, bounds);
      return select(fit(range.start, bounds), fit(range.end, bounds));
    },
    clear,
    getSnapshot: () => snapshot,
  };
}

export interface TerminalCellMetrics {
  cellWidth: number;
  cellHeight: number;
}

export function hitTestTerminalSelectionCell({
  point: { x, y },
  metrics: { cellWidth, cellHeight },
  viewport: { firstRow, rows, cols },
}: {
  point: { x: number; y: number };
  metrics: TerminalCellMetrics;
  viewport: { firstRow: number; rows: number; cols: number };
}): TerminalCellCoordinate | null {
  const [row, col] = [Math.floor(y / cellHeight), Math.floor(x / cellWidth)];
  return row >= 0 && row < rows && col >= 0 && col < cols ? { row: firstRow + row, col } : null;
}

/** What belongs together when it is pressed: names, paths and addresses. */
const isInWord = (character: string) => character !== "" && !/[\s"'`()[\]{}<>|,;]/.test(character);

/** Null off any word. */
export function resolveTerminalWordSelection({
  terminal,
  coordinate: { row, col },
}: {
  terminal: ReadableTerminal;
  coordinate: TerminalCellCoordinate;
}): TerminalSelectionRange | null {
  const line = terminal.buffer.active.getLine(row);
  const read = (first: number, last: number) => line?.translateToString(false, first, last + 1) ?? "";
  // Cell by cell, since a cell may hold several characters. The second cell of a wide one belongs to the first.
  const isPart = (column: number) => {
    const isSecond =
      read(column, column) === " " && column > 0 && read(column - 1, column) === read(column - 1, column - 1);
    return isInWord(isSecond ? read(column - 1, column - 1) : read(column, column));
  };
  if (!isPart(col)) return null;
  let [from, to] = [col, col];
  while (from > 0 && isPart(from - 1)) from -= 1;
  while (isPart(to + 1)) to += 1;
  return { start: { row, col: from }, end: { row, col: to } };
}

/** Lines that only went on for want of room are one line again. */
export function readTerminalSelection(terminal: ReadableTerminal, { start, end }: TerminalSelectionRange): string {
  let text = "";
  for (let row = start.row; row <= end.row; row += 1) {
    const line = terminal.buffer.active.getLine(row);
    if (!line) continue;
    if (row > start.row && !line.isWrapped) text = `${text.trimEnd()}\n`;
    text += line.translateToString(false, row === start.row ? start.col : 0, row === end.row ? end.col + 1 : undefined);
  }
  return text.trimEnd();
}

/** Gives what was copied, "" when nothing was selected. */
export async function copyTerminalSelection({
  terminal,
  selection,
  clipboard,
}: {
  terminal: ReadableTerminal;
  selection: TerminalSelectionRange | null;
  clipboard: { writeText: (text: string) => Promise<void> };
}): Promise<string> {
  const text = selection ? readTerminalSelection(terminal, selection) : "";
  if (text) await clipboard.writeText(text);
  return text;
}
