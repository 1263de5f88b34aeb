import type { CheckoutDiffFile, DiffHunk, DiffLine, DiffToken } from "./checkout-records.ts";

export type DiffSide = "old" | "new";

/** One side of a line, which can be commented on. A line that did not change has two. */
export interface ReviewTarget {
  key: string;
  filePath: string;
  hunkHeader: string;
  hunkIndex: number;
  lineIndex: number;
  oldLineNumber: number | null;
  newLineNumber: number | null;
  side: DiffSide;
  /** On its own side of the diff. */
  lineNumber: number;
  lineType: DiffLine["type"];
  content: string;
}

export interface NumberedDiffCell extends ReviewTarget {
  line: DiffLine;
}

export interface NumberedDiffLine {
  key: string;
  filePath: string;
  hunkHeader: string;
  hunkIndex: number;
  /** In its hunk. */
  lineIndex: number;
  line: DiffLine;
  oldLineNumber: number | null;
  newLineNumber: number | null;
  /** The line's only side, or the new one. */
  unifiedCell: NumberedDiffCell | null;
  oldCell: NumberedDiffCell | null;
  newCell: NumberedDiffCell | null;
}

export interface NumberedDiffHunk {
  hunkIndex: number;
  hunkHeader: string;
  lines: NumberedDiffLine[];
}

/** A line where old and new ones stand below each other. */
export interface UnifiedDiffLine {
  key: string;
  hunkIndex: number;
  lineIndex: number;
  line: DiffLine;
  lineNumber: number | null;
  reviewTarget: ReviewTarget | null;
}

/** A line where old and new ones stand side by side. */
export interface SplitDiffLine {
  type: DiffLine["type"];
  content: string;
  tokens?: DiffToken[];
  lineNumber: number;
  reviewTarget: ReviewTarget;
  hunkIndex: number;
  lineIndex: number;
  side: DiffSide;
}

export type SplitDiffRow =
  | { kind: "header"; content: string; hunkIndex: number; lineIndex: number }
  | { kind: "pair"; left: SplitDiffLine | null; right: SplitDiffLine | null };

export function buildReviewableDiffTargetKey({
  filePath,
  side,
  lineNumber,
}: Pick<ReviewTarget, "filePath" | "side" | "lineNumber">): string {
  return `${filePath}:${side}:${lineNumber}`;
}

type PlacedLine = Pick<
  NumberedDiffLine,
  "filePath" | "hunkHeader" | "hunkIndex" | "lineIndex" | "line" | "oldLineNumber" | "newLineNumber"
>;

/** Calls back for each line in order, so that callers make only the records that they need. */
function forEachLine(
  filePath: string,
  { oldStart, newStart, lines }: DiffHunk,
  hunkIndex: number,
  visit: (line: PlacedLine) => void,
): void {
  const hunkHeader = findHeader(lines)?.content ?? "@@";
  let nextOld = oldStart;
  let nextNew = newStart;
  for (const [lineIndex, line] of lines.entries()) {
    const isOld = line.type === "remove" || line.type === "context";
    const isNew = line.type === "add" || line.type === "context";
    const oldLineNumber = isOld ? nextOld : null;
    const newLineNumber = isNew ? nextNew : null;
    if (isOld) nextOld += 1;
    if (isNew) nextNew += 1;
    visit({ filePath, hunkHeader, hunkIndex, lineIndex, line, oldLineNumber, newLineNumber });
  }
}

const findHeader = (lines: readonly DiffLine[]) => lines.find(({ type }) => type === "header");

/** Null for a side that the line does not have. */
function toReviewTarget(placed: PlacedLine, side: DiffSide): ReviewTarget | null {
  const { filePath, hunkHeader, hunkIndex, lineIndex, line, oldLineNumber, newLineNumber } = placed;
  const lineNumber = side === "old" ? oldLineNumber : newLineNumber;
  if (lineNumber === null) return null;
  const key = buildReviewableDiffTargetKey({ filePath, side, lineNumber });
  const { type: lineType, content } = line;
  return {
    key,
    filePath,
    hunkHeader,
    hunkIndex,
    lineIndex,
    oldLineNumber,
    newLineNumber,
    side,
    lineNumber,
    lineType,
    content,
  };
}

const unifiedSide = ({ type }: DiffLine): DiffSide => (type === "remove" ? "old" : "new");
const keyOf = ({ hunkIndex, lineIndex }: PlacedLine) => `${hunkIndex}-${lineIndex}`;

function toCell(placed: PlacedLine, side: DiffSide): NumberedDiffCell | null {
  const target = toReviewTarget(placed, side);
  return target && { ...target, line: placed.line };
}

/** Every line with its numbers and all that can be said of its sides. */
export function buildNumberedDiffHunks({ path, hunks }: CheckoutDiffFile): NumberedDiffHunk[] {
  return hunks.map((hunk, hunkIndex) => {
    const lines: NumberedDiffLine[] = [];
    forEachLine(path, hunk, hunkIndex, (placed) => {
      const oldCell = toCell(placed, "old");
      const newCell = toCell(placed, "new");
      const unifiedCell = unifiedSide(placed.line) === "old" ? oldCell : newCell;
      lines.push({ key: keyOf(placed), ...placed, unifiedCell, oldCell, newCell });
    });
    return { hunkIndex, hunkHeader: findHeader(hunk.lines)?.content ?? "@@", lines };
  });
}

/** All lines of a file below each other, those that head a hunk too. */
export function buildUnifiedDiffLines({ path, hunks }: CheckoutDiffFile): UnifiedDiffLine[] {
  const rows: UnifiedDiffLine[] = [];
  for (const [index, hunk] of hunks.entries())
    forEachLine(path, hunk, index, (placed) => {
      const { hunkIndex, lineIndex, line } = placed;
      const reviewTarget = toReviewTarget(placed, unifiedSide(line));
      rows.push({
        key: keyOf(placed),
        hunkIndex,
        lineIndex,
        line,
        lineNumber: reviewTarget?.lineNumber ?? null,
        reviewTarget,
      });
    });
  return rows;
}

function toSplitLine(placed: PlacedLine, side: DiffSide): SplitDiffLine | null {
  const reviewTarget = toReviewTarget(placed, side);
  if (!reviewTarget) return null;
  const { hunkIndex, lineIndex, line } = placed;
  const { type, content, tokens } = line;
  const { lineNumber } = reviewTarget;
  return { type, content, ...(tokens && { tokens }), lineNumber, reviewTarget, hunkIndex, lineIndex, side };
}

/** The lines of a file side by side: between two that did not change, the removed ones face the added ones in order. */
export function buildSplitDiffRows({ path, hunks }: CheckoutDiffFile): SplitDiffRow[] {
  const rows: SplitDiffRow[] = [];
  let removed: (SplitDiffLine | null)[] = [];
  let added: (SplitDiffLine | null)[] = [];
  function flush(): void {
    for (let index = 0; index < Math.max(removed.length, added.length); index += 1)
      rows.push({ kind: "pair", left: removed[index] ?? null, right: added[index] ?? null });
    removed = [];
    added = [];
  }
  for (const [hunkIndex, hunk] of hunks.entries()) {
    const headerIndex = hunk.lines.findIndex(({ type }) => type === "header");
    const content = hunk.lines[headerIndex]?.content ?? "@@";
    rows.push({ kind: "header", content, hunkIndex, lineIndex: Math.max(0, headerIndex) });
    forEachLine(path, hunk, hunkIndex, (placed) => {
      const { type } = placed.line;
      if (type === "remove") removed.push(toSplitLine(placed, "old"));
      if (type === "add") added.push(toSplitLine(placed, "new"));
      if (type !== "context") return;
      flush();
      rows.push({ kind: "pair", left: toSplitLine(placed, "old"), right: toSplitLine(placed, "new") });
    });
    flush();
  }
  return rows;
}
