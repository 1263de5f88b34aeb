import type { DiffCell } from "../model/diff-cell";
import { CODE_INSET, DIFF_BODY_BORDER_HEIGHT, type DiffDocumentRow, type DiffFileBody } from "../model/file-body";
import { measureText } from "../model/measured-text";
import { rowsInBand } from "../model/places";
import type { DiffCanvas } from "./diff-canvas";
import type { DiffPalette } from "./diff-palette";

/** Which part of a line is selected. */
export type ReadSelection = (rowIndex: number, cellIndex: number, cell: DiffCell) => [number, number] | null;

/** A band of a file's body, which is painted from the canvas's top. */
interface DiffBand {
  canvas: DiffCanvas;
  palette: DiffPalette;
  body: DiffFileBody;
  top: number;
  height: number;
}

/** Of each line, below its top. */
const BASELINE = 0.78;
/** From a line's number to the gutter's edge. */
const NUMBER_GAP = 7;
const STATUS_LEFT = 12;

function forEachCell(
  { body, top, height }: DiffBand,
  visit: (cell: DiffCell | null, row: DiffDocumentRow & { kind: "line" }, cellIndex: number, x: number) => void,
): void {
  const { viewportWidth } = body.look;
  for (const row of rowsInBand(body, top, top + height))
    if (row.kind === "line")
      for (const [index, cell] of row.cells.entries())
        visit(cell, row, index, (index * viewportWidth) / row.cells.length);
}

interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
  color: string;
}

/** Paints rectangles that continue each other downwards as one, since most neighbours look alike. */
class MergedRects {
  readonly #canvas: DiffCanvas;
  /** The last one of each column. */
  readonly #last = new Map<number, Rect>();

  constructor(canvas: DiffCanvas) {
    this.#canvas = canvas;
  }

  add(rect: Rect): void {
    const last = this.#last.get(rect.x);
    if (last?.color === rect.color && last.width === rect.width && last.y + last.height === rect.y) {
      last.height += rect.height;
      return;
    }
    if (last) this.#paint(last);
    this.#last.set(rect.x, rect);
  }

  #paint({ x, y, width, height, color }: Rect): void {
    this.#canvas.fillRect(x, y, width, height, color);
  }

  finish(): void {
    for (const rect of this.#last.values()) this.#paint(rect);
  }
}

/** How far to the right the texts of a band reach when its code is scrolled so far. Beyond there are only backgrounds. */
export function measurePaintedWidth({ body, top, height }: Pick<DiffBand, "body" | "top" | "height">, offset: number) {
  const { viewportWidth, wrapLines } = body.look;
  let right = body.gutterWidth;
  for (const row of rowsInBand(body, top, top + height)) {
    if (row.kind === "status" || wrapLines) return viewportWidth;
    for (const [index, cell] of row.cells.entries()) {
      const left = (index * viewportWidth) / row.cells.length + body.gutterWidth + CODE_INSET;
      if (cell) right = Math.max(right, left + cell.text.width - offset);
    }
  }
  // Letters may lean over the edge of their own room.
  return Math.min(viewportWidth, right + CODE_INSET);
}

/** What does not move sideways and lies under the code. */
export function paintBackgrounds(band: DiffBand): void {
  const { canvas, palette, body, top, height } = band;
  const { viewportWidth, typography } = body.look;
  canvas.fillRect(0, 0, viewportWidth, height, palette.surface);
  const backgrounds = {
    add: palette.additionBackground,
    remove: palette.deletionBackground,
    context: null,
    header: null,
  };
  const rects = new MergedRects(canvas);
  forEachCell(band, (cell, row, _, x) => {
    const color = cell ? backgrounds[cell.source.type] : palette.emptyBackground;
    const width = viewportWidth / row.cells.length;
    if (color) rects.add({ x, y: row.top - top, width, height: row.height - row.reviewHeight, color });
  });
  rects.finish();
  for (const row of rowsInBand(body, top, top + height))
    if (row.kind === "status")
      canvas.fillText(row.label, STATUS_LEFT, row.top - top + typography.lineHeight, palette.foregroundMuted);
  canvas.fillRect(
    0,
    body.height - DIFF_BODY_BORDER_HEIGHT - top,
    viewportWidth,
    DIFF_BODY_BORDER_HEIGHT,
    palette.border,
  );
}

/** The lines' numbers, and the edge between them and the code. */
export function paintGutters(band: DiffBand): void {
  const { canvas, palette, body, top } = band;
  const tones = {
    add: palette.addition,
    remove: palette.deletion,
    context: palette.foregroundMuted,
    header: palette.foregroundMuted,
  };
  const edges = new MergedRects(canvas);
  forEachCell(band, (cell, row, _, x) => {
    if (!cell) return;
    const y = row.top - top;
    const right = x + body.gutterWidth;
    edges.add({ x: right, y, width: 1, height: row.height, color: palette.border });
    const { lineNumber, type } = cell.source;
    if (lineNumber === null) return;
    const text = String(lineNumber);
    const baseline = y + BASELINE * body.look.typography.lineHeight;
    const { width } = measureText(text, body.look.measurer);
    canvas.fillText(text, right - NUMBER_GAP - width, baseline, tones[type]);
  });
  edges.finish();
}

/** Which of the code: that of rows with one cell, or one side of those with two. */
export type CodeColumn = "unified" | "left" | "right";

/** The area of a column's code, to which its painting is clipped. */
export function getCodeArea({ look, gutterWidth }: DiffFileBody, column: CodeColumn): { x: number; width: number } {
  const columnWidth = column === "unified" ? look.viewportWidth : look.viewportWidth / 2;
  const x = (column === "right" ? columnWidth : 0) + gutterWidth + CODE_INSET;
  return { x, width: Math.max(0, columnWidth - gutterWidth - CODE_INSET) };
}

interface CodePart {
  column: CodeColumn;
  /** The part of each line that is wanted, from its start. */
  from: number;
  to: number;
  readSelection?: ReadSelection | undefined;
}

/** The code of one column, as it stands when the file is not scrolled sideways. */
export function paintCode(band: DiffBand, { column, from, to, readSelection }: CodePart): void {
  const { canvas, palette, body, top, height } = band;
  const { lineHeight } = body.look.typography;
  const { x } = getCodeArea(body, column);
  forEachCell(band, (cell, row, cellIndex) => {
    const cellColumn = row.cells.length === 1 ? "unified" : cellIndex === 0 ? "left" : "right";
    if (!cell || cellColumn !== column) return;
    const { text, lineStarts, source, runs } = cell;
    const selected = readSelection?.(row.index, cellIndex, cell);
    const first = Math.max(0, Math.floor((top - row.top) / lineHeight));
    const last = Math.min(lineStarts.length, Math.ceil((top + height - row.top) / lineHeight));
    for (let index = first; index < last; index += 1) {
      const lineStart = lineStarts[index]!;
      const lineEnd = lineStarts[index + 1] ?? source.content.length;
      const lineLeft = text.xAt(lineStart);
      const start = Math.max(lineStart, text.offsetBefore(lineLeft + from));
      const end = Math.min(lineEnd, text.offsetAfter(text.offsetBefore(lineLeft + to)));
      const y = row.top - top + index * lineHeight;
      const xOf = (offset: number) => x + text.xAt(offset) - lineLeft;
      if (selected) {
        const [left, right] = [Math.max(start, selected[0]), Math.min(end, selected[1])];
        if (left < right) canvas.fillRect(xOf(left), y, xOf(right) - xOf(left), lineHeight, palette.selection);
      }
      for (const run of runs) {
        if (run.end <= start) continue;
        if (run.start >= end) break;
        const color =
          source.type === "header"
            ? palette.foregroundMuted
            : (palette.syntax.get(run.style ?? "") ?? palette.foreground);
        const part = [Math.max(start, run.start), Math.min(end, run.end)] as const;
        for (const [offset, word] of splitAtTabs(source.content, ...part))
          canvas.fillText(word, xOf(offset), y + BASELINE * lineHeight, color);
      }
    }
  });
}

/** A canvas knows no tabs, and nothing is to be seen of them. */
function* splitAtTabs(content: string, start: number, end: number): Generator<[number, string]> {
  let offset = start;
  for (const word of content.slice(start, end).split("\t")) {
    if (word.trim()) yield [offset, word];
    offset += word.length + 1;
  }
}
