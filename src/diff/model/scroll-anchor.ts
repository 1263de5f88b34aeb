import { DIFF_FILE_HEADER_HEIGHT } from "@/ui/diff-stat/diff-file-header";
import type { DiffCell } from "./diff-cell";
import type { DiffDocumentFile, DiffDocumentModel } from "./diff-document";
import type { DiffDocumentRow } from "./file-body";
import { fileAtDocumentOffset, rowsInBand } from "./places";

interface LineAnchor {
  cell: DiffCell;
  /** In the line's text: a long line takes several lines on the screen. */
  offset: number;
}

/** What stands at the top of the view, and how far below it. */
interface DiffScrollAnchor {
  path: string;
  /** Null for a file's header. */
  line: LineAnchor | null;
  distance: number;
}

function captureScrollAnchor(model: DiffDocumentModel, scrollTop: number): DiffScrollAnchor | null {
  const file = fileAtDocumentOffset(model, scrollTop);
  if (!file) return null;
  const { path, body, bodyTop, top } = file;
  const y = scrollTop - bodyTop;
  // The file's header lies over what is at the very top.
  const visible = y + DIFF_FILE_HEADER_HEIGHT;
  const row = body && (rowsInBand(body, visible, visible + body.height).at(0) ?? body.rows.at(-1));
  if (row?.kind !== "line") return { path, line: null, distance: top - scrollTop };
  const { lineHeight } = model.look.typography;
  const lineIndex = Math.max(
    0,
    Math.floor(Math.min(visible - row.top, row.height - row.reviewHeight - 1) / lineHeight),
  );
  const cell = row.cells.find((each) => each && lineIndex < each.lineStarts.length) ?? row.cells.find(Boolean)!;
  const shownIndex = Math.min(lineIndex, cell.lineStarts.length - 1);
  const distance = row.top + shownIndex * lineHeight - y;
  return { path, line: { cell, offset: cell.lineStarts[shownIndex]! }, distance };
}

function resolveScrollAnchor(model: DiffDocumentModel, { path, line, distance }: DiffScrollAnchor): number | null {
  const file = model.files.find((each) => each.path === path);
  if (!file) return null;
  if (!line) return Math.max(0, file.top - distance);
  const found = findLine(file, line.cell);
  if (!found) return file.top;
  const [row, cell] = found;
  const lineIndex = cell.lineStarts.findLastIndex((start) => start <= line.offset);
  return Math.max(0, file.bodyTop + row.top + lineIndex * model.look.typography.lineHeight - distance);
}

/**
 * Finds the same line in a newer version of the file. It is known by its old line number, since edits above change
 * only the new ones. An added line has no old number: there it is the nearest added line with the same text. For a
 * line that was rewritten, or is no longer among the changes, it is the one that now stands in its place.
 */
function findLine({ body }: DiffDocumentFile, { source }: DiffCell): [DiffDocumentRow, DiffCell] | null {
  const oldLineNumber = source.reviewTarget?.oldLineNumber ?? null;
  let found: [DiffDocumentRow, DiffCell] | null = null;
  let inItsPlace: [DiffDocumentRow, DiffCell] | null = null;
  let leastDistance = Infinity;
  for (const row of body?.rows ?? []) {
    if (row.kind !== "line") continue;
    for (const cell of row.cells) {
      if (!cell) continue;
      const { type, content, reviewTarget, hunkIndex, lineIndex, lineNumber } = cell.source;
      if (hunkIndex === source.hunkIndex && lineIndex === source.lineIndex) inItsPlace = [row, cell];
      let distance = Infinity;
      if (oldLineNumber !== null) {
        if (reviewTarget?.oldLineNumber === oldLineNumber) distance = 0;
      } else if (source.type === "header") {
        if (type === "header" && hunkIndex === source.hunkIndex) distance = Math.abs(lineIndex - source.lineIndex);
      } else if (type === "add" && content === source.content) distance = Math.abs(lineNumber! - source.lineNumber!);
      if (distance >= leastDistance) continue;
      leastDistance = distance;
      found = [row, cell];
    }
  }
  return found ?? inItsPlace;
}

/**
 * Where to scroll so that the view shows in the next document what it showed in this one. A comment that is being written in
 * the view stays where it is: `shift` says how far it has moved in the document.
 */
export function resolveRelayoutScrollTop(
  previous: DiffDocumentModel,
  next: DiffDocumentModel,
  scrollTop: number,
  shift?: number,
): number {
  const toggled = findToggledFile(previous, next);
  if (toggled) {
    const [before, after] = toggled;
    // When a file is folded while its lines are in view, its header comes to the top of the view. The header of a
    // file further down stays where it is on the screen.
    const isInside = before.top <= scrollTop && scrollTop < before.bottom;
    if (isInside) return after.top;
    if (before.top > scrollTop) return Math.max(0, after.top - (before.top - scrollTop));
  }
  if (shift !== undefined) return Math.max(0, scrollTop + shift);
  const anchor = captureScrollAnchor(previous, scrollTop);
  if (!anchor) return scrollTop;
  return resolveScrollAnchor(next, anchor) ?? findPlaceOfGoneFile(previous, next, anchor.path);
}

/**
 * Where to scroll when the file that was being read is gone: to the next file that is still there, or else to the end
 * of the one before. If none of them is there any more, to the top.
 */
function findPlaceOfGoneFile(previous: DiffDocumentModel, next: DiffDocumentModel, path: string): number {
  const byPath = new Map(next.files.map((file) => [file.path, file]));
  const known = previous.files.map((file) => byPath.get(file.path));
  const place = previous.files.findIndex((file) => file.path === path);
  return known.slice(place).find(Boolean)?.top ?? known.findLast(Boolean)?.bottom ?? 0;
}

/** The one file that was folded or unfolded, if it is one. */
function findToggledFile(
  { files }: DiffDocumentModel,
  next: DiffDocumentModel,
): [DiffDocumentFile, DiffDocumentFile] | null {
  const byPath = new Map(next.files.map((file) => [file.path, file]));
  const toggled = files.flatMap((before): [DiffDocumentFile, DiffDocumentFile][] => {
    const after = byPath.get(before.path);
    return after && after.isCollapsed !== before.isCollapsed ? [[before, after]] : [];
  });
  return toggled.length === 1 ? toggled[0]! : null;
}
