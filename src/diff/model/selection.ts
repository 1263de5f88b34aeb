import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { DiffCell } from "./diff-cell";
import type { DiffDocumentFile, DiffDocumentModel } from "./diff-document";
import { CODE_INSET, type DiffDocumentRow } from "./file-body";
import { nearestOffset } from "./measured-text";
import { fileAtDocumentOffset, rowsInBand } from "./places";

export interface DiffPosition {
  fileIndex: number;
  rowIndex: number;
  /** 1 for the new side where two stand side by side. */
  cellIndex: number;
  /** In the line's text. */
  offset: number;
}

/** From where it was begun to where it has come, which may lie before. */
export interface DiffSelection {
  anchor: DiffPosition;
  focus: DiffPosition;
}

export interface DiffHit {
  position: DiffPosition;
  cell: DiffCell;
  file: DiffDocumentFile;
  row: DiffDocumentRow;
  /** Null for the line that heads a hunk. */
  target: ReviewTarget | null;
  /** On the line's number, or right before the code. */
  isInGutter: boolean;
}

interface Point {
  /** From the view's left edge. */
  x: number;
  /** From the document's top. */
  y: number;
  /** How far the file is scrolled to the left. */
  horizontalOffset: number;
}

/** The place in the text under a point; null where there is none, as on a header, a comment or an empty side. */
export function hitTestDiffDocument(model: DiffDocumentModel, { x, y, horizontalOffset }: Point): DiffHit | null {
  const file = fileAtDocumentOffset(model, y);
  if (!file?.body || y < file.bodyTop) return null;
  const { body, bodyTop, fileIndex } = file;
  const row = rowsInBand(body, y - bodyTop, y - bodyTop + 1).at(0);
  if (row?.kind !== "line") return null;
  const rowY = y - bodyTop - row.top;
  if (rowY >= row.height - row.reviewHeight) return null;
  const columnWidth = model.look.viewportWidth / row.cells.length;
  const cellIndex = Math.max(0, Math.min(row.cells.length - 1, Math.floor(x / columnWidth)));
  const cell = row.cells[cellIndex];
  if (!cell) return null;
  const columnX = x - cellIndex * columnWidth - body.gutterWidth;
  const offset = offsetAtPoint(cell, columnX - CODE_INSET + horizontalOffset, rowY, model.look.typography.lineHeight);
  const position = { fileIndex, rowIndex: row.index, cellIndex, offset };
  return { position, cell, file, row, target: cell.source.reviewTarget, isInGutter: columnX < CODE_INSET };
}

function offsetAtPoint({ lineStarts, text, source }: DiffCell, x: number, y: number, lineHeight: number): number {
  const lineIndex = Math.min(lineStarts.length - 1, Math.floor(y / lineHeight));
  const start = lineStarts[lineIndex]!;
  const end = lineStarts[lineIndex + 1] ?? source.content.length;
  return Math.min(end, nearestOffset(text, text.xAt(start) + Math.max(0, x)));
}

const compareCells = (one: DiffPosition, other: DiffPosition) =>
  one.fileIndex - other.fileIndex || one.rowIndex - other.rowIndex || one.cellIndex - other.cellIndex;

function order({ anchor, focus }: DiffSelection): [DiffPosition, DiffPosition] {
  const isForward = (compareCells(anchor, focus) || anchor.offset - focus.offset) <= 0;
  return isForward ? [anchor, focus] : [focus, anchor];
}

/**
 * Tells of each line which part of it is selected, if any is. Side by side, a selection that begins and ends on one side
 * stays on it.
 */
export function createSelectionReader({ look }: DiffDocumentModel, selection: DiffSelection) {
  const [start, end] = order(selection);
  const column = look.layout === "split" && start.cellIndex === end.cellIndex ? start.cellIndex : null;
  return (fileIndex: number, rowIndex: number, cellIndex: number, cell: DiffCell): [number, number] | null => {
    const position = { fileIndex, rowIndex, cellIndex, offset: 0 };
    const fromStart = compareCells(position, start);
    const toEnd = compareCells(position, end);
    if ((column !== null && cellIndex !== column) || fromStart < 0 || toEnd > 0) return null;
    return [fromStart === 0 ? start.offset : 0, toEnd === 0 ? end.offset : cell.source.content.length];
  };
}

/** As the text stands in the file, with a line end between two lines. */
export function selectedSourceText(model: DiffDocumentModel, selection: DiffSelection): string {
  const read = createSelectionReader(model, selection);
  const [start, end] = order(selection);
  const lines: string[] = [];
  for (const { body, fileIndex } of model.files.slice(start.fileIndex, end.fileIndex + 1))
    for (const row of body?.rows ?? []) {
      if (row.kind !== "line") continue;
      for (const [cellIndex, cell] of row.cells.entries()) {
        const part = cell && read(fileIndex, row.index, cellIndex, cell);
        if (part) lines.push(cell.source.content.slice(...part));
      }
    }
  return lines.join("\n");
}

export function selectCellSource({ position, cell }: Pick<DiffHit, "position" | "cell">): DiffSelection {
  return { anchor: { ...position, offset: 0 }, focus: { ...position, offset: cell.source.content.length } };
}

/** The name, the number or the sign at this place. */
export function selectWord({ position, cell }: Pick<DiffHit, "position" | "cell">): DiffSelection {
  const words = cell.source.content.matchAll(/[\p{L}\p{M}\p{N}_$]+|\s+|[^\p{L}\p{M}\p{N}_$\s]+/gu);
  for (const { 0: word, index } of words) {
    const end = index + word.length;
    if (end > position.offset || end === cell.source.content.length)
      return { anchor: { ...position, offset: index }, focus: { ...position, offset: end } };
  }
  return { anchor: position, focus: position };
}

/** Everything, or one side of it: that of the position, or else the new one, as long as there is anything on it. */
export function selectAllSource(model: DiffDocumentModel, position?: DiffPosition): DiffSelection | null {
  const isSplit = model.look.layout === "split";
  const rows = model.files.flatMap(({ body, fileIndex }) =>
    (body?.rows ?? []).flatMap((row) => (row.kind === "line" ? [{ fileIndex, ...row }] : [])),
  );
  const hasNewSide = rows.some(({ cells }) => cells[1]);
  const row = position && model.files[position.fileIndex]?.body?.rows[position.rowIndex];
  const chosen = row?.kind === "line" && row.cells.length === 2 ? position?.cellIndex : undefined;
  const column = isSplit ? (chosen ?? (hasNewSide ? 1 : 0)) : 0;
  const isThere = ({ cells }: (typeof rows)[number]) => Boolean(cells[column]);
  const [first, last] = [rows.find(isThere), rows.findLast(isThere)];
  if (!first || !last) return null;
  const toPosition = ({ fileIndex, index }: typeof first, offset: number) => ({
    fileIndex,
    rowIndex: index,
    cellIndex: column,
    offset,
  });
  return { anchor: toPosition(first, 0), focus: toPosition(last, last.cells[column]!.source.content.length) };
}

/** The same lines in the next document, or null when the files at its ends are no longer as they were. */
export function carrySelection(
  previous: DiffDocumentModel,
  next: DiffDocumentModel,
  { anchor, focus }: DiffSelection,
): DiffSelection | null {
  if (previous.look.layout !== next.look.layout) return null;
  const carry = (position: DiffPosition): DiffPosition | null => {
    const { file } = previous.files[position.fileIndex]!;
    const found = next.files.find((each) => each.file === file);
    return found?.body ? { ...position, fileIndex: found.fileIndex } : null;
  };
  const carried = [carry(anchor), carry(focus)];
  return carried[0] && carried[1] ? { anchor: carried[0], focus: carried[1] } : null;
}
