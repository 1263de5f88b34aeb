import type { CheckoutDiffFile } from "../../protocol/checkout-records.ts";
import {
  buildNumberedDiffHunks,
  type NumberedDiffCell,
  type NumberedDiffHunk,
  type NumberedDiffLine,
  type ReviewTarget,
} from "../../protocol/numbered-diff-rows.ts";
import type { CommentedLine } from "./review-comment.ts";

export const toCommentedLine = ({ filePath, side, lineNumber, content }: ReviewTarget): CommentedLine => ({
  filePath,
  side,
  lineNumber,
  lineText: content,
});

const numbered = new WeakMap<CheckoutDiffFile, NumberedDiffHunk[]>();

/** A file's record stays the same for as long as its diff does. */
function getNumberedHunks(file: CheckoutDiffFile): NumberedDiffHunk[] {
  const known = numbered.get(file);
  if (known) return known;
  const hunks = buildNumberedDiffHunks(file);
  numbered.set(file, hunks);
  return hunks;
}

interface FoundLine {
  cell: NumberedDiffCell;
  line: NumberedDiffLine;
  hunk: NumberedDiffHunk;
}

/**
 * Where a commented line stands in a diff: at its number, unless that says something else by now. Then it is the nearest
 * line of that side that says the same. Null when there is none.
 */
export function findCommentedLine(files: readonly CheckoutDiffFile[], commented: CommentedLine): FoundLine | null {
  const { filePath, side, lineNumber, lineText } = commented;
  const file = files.find(({ path }) => path === filePath);
  let found: FoundLine | null = null;
  let distance = lineText === undefined ? 1 : Infinity;
  for (const hunk of file ? getNumberedHunks(file) : []) {
    for (const line of hunk.lines) {
      const cell = side === "old" ? line.oldCell : line.newCell;
      if (!cell || (lineText !== undefined && cell.content !== lineText)) continue;
      const away = Math.abs(cell.lineNumber - lineNumber);
      if (away >= distance) continue;
      found = { cell, line, hunk };
      distance = away;
    }
  }
  return found;
}
