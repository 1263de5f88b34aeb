import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import {
  buildSplitDiffRows,
  buildUnifiedDiffLines,
  type ReviewTarget,
  type SplitDiffLine,
} from "@/protocol/numbered-diff-rows";
import { toHeadTarget } from "../reviews/head-target";
import { getInlineReviewThreadState } from "../reviews/inline-review-thread-state";
import type { ReviewActions } from "../reviews/review-actions";
import { DiffCell } from "./diff-cell";
import type { DiffDocumentLook } from "./diff-look";
import { countRows, forEachRow } from "./line-rows";
import { measureText, measureWidest, wrapText } from "./measured-text";

/** Between the line numbers and the code, and right of the code. */
export const CODE_INSET = 8;
/** Below each body. */
export const DIFF_BODY_BORDER_HEIGHT = 1;
const STATUS_ROW_EXTRA = 24;

/** Places count from the body's top. */
interface RowPlace {
  index: number;
  top: number;
  height: number;
}

export interface DiffLineRow extends RowPlace {
  kind: "line";
  /** One over the whole width, or the old and the new side. */
  cells: readonly (DiffCell | null)[];
  /** The room for comments, below the text. */
  reviewHeight: number;
}

/** In place of the lines of a file that has none to show. */
export interface DiffStatusRow extends RowPlace {
  kind: "status";
  label: string;
}

export type DiffDocumentRow = DiffLineRow | DiffStatusRow;

type Reviews = Pick<ReviewActions, "commentsByTarget" | "editor">;

/** The lines of one file, without a thought of where the file stands and what is said of it. */
class FileLines {
  readonly file: CheckoutDiffFile;
  readonly look: DiffDocumentLook;
  readonly gutterWidth: number;
  readonly rowCount: number;
  /** How many lines each row takes on the screen. Null: one each. */
  readonly #lineCounts: readonly number[] | null;
  #cells: (DiffCell | null)[][] | undefined;
  #contentWidth: number | undefined;

  constructor(file: CheckoutDiffFile, look: DiffDocumentLook) {
    this.file = file;
    this.look = look;
    this.gutterWidth = lineNumberGutterWidth(largestLineNumber(file), look.typography.size);
    this.rowCount = countRows(file, look.layout);
    this.#lineCounts = look.wrapLines ? this.#countLines() : null;
  }

  #columnWidth(columns: number): number {
    return this.look.viewportWidth / columns;
  }

  /** Never less than one letter, however narrow the view is. */
  #available(columns: number): number {
    const { measurer } = this.look;
    return Math.max(measurer.measureCluster("M"), this.#columnWidth(columns) - this.gutterWidth - 2 * CODE_INSET);
  }

  #countLines(): number[] {
    const counts: number[] = [];
    const { measurer, layout } = this.look;
    forEachRow(this.file, layout, (...texts) => {
      const available = this.#available(texts.length);
      const count = (text = "") => wrapText(measureText(text, measurer), available).length;
      counts.push(texts.length === 1 ? count(texts[0]) : Math.max(count(texts[0]), count(texts[1])));
    });
    return counts;
  }

  rowHeight(index: number): number {
    return (this.#lineCounts?.[index] ?? 1) * this.look.typography.lineHeight;
  }

  get height(): number {
    const lines = this.#lineCounts?.reduce((sum, count) => sum + count, 0) ?? this.rowCount;
    return lines * this.look.typography.lineHeight;
  }

  get contentWidth(): number {
    return (this.#contentWidth ??= this.#measureContent());
  }

  #measureContent(): number {
    const { viewportWidth, wrapLines, measurer, layout } = this.look;
    if (wrapLines) return viewportWidth;
    const columns = layout === "split" ? 2 : 1;
    const headers: string[] = [];
    const code: string[] = [];
    for (const { lines } of this.file.hunks)
      for (const { type, content } of lines) (type === "header" ? headers : code).push(content);
    const overflow = Math.max(
      0,
      measureWidest(headers, measurer) - this.#available(1),
      measureWidest(code, measurer) - this.#available(columns),
    );
    return viewportWidth + Math.ceil(overflow);
  }

  get cells(): readonly (readonly (DiffCell | null)[])[] {
    return (this.#cells ??= this.#buildCells());
  }

  #buildCells(): (DiffCell | null)[][] {
    const { layout, wrapLines, measurer } = this.look;
    const whole = wrapLines ? this.#available(1) : null;
    if (layout === "unified")
      return buildUnifiedDiffLines(this.file).map(({ line, reviewTarget, ...place }) => [
        new DiffCell({ ...place, ...line, reviewTarget, side: reviewTarget?.side ?? "new" }, measurer, whole),
      ]);
    const half = wrapLines ? this.#available(2) : null;
    const toCell = (line: SplitDiffLine | null) => line && new DiffCell(line, measurer, half);
    return buildSplitDiffRows(this.file).map((row) => {
      if (row.kind === "pair") return [toCell(row.left), toCell(row.right)];
      const { content, hunkIndex, lineIndex } = row;
      const source = { content, hunkIndex, lineIndex, lineNumber: null, reviewTarget: null } as const;
      return [new DiffCell({ type: "header", side: "new", ...source }, measurer, whole)];
    });
  }
}

/** What stands below a file's header. It knows nothing of its place in the document, and so it can move as it is. */
export class DiffFileBody {
  readonly headTarget: ReviewTarget;
  /** The room above the first row, for comments whose lines are gone. */
  readonly headHeight: number;
  /** With the border below. */
  readonly height: number;
  readonly #lines: FileLines;
  #rows: readonly DiffDocumentRow[] | undefined;

  /** With the comments on it, if it has any; `earlier` is the same file with others. */
  constructor(file: CheckoutDiffFile, look: DiffDocumentLook, reviews?: Reviews, earlier?: DiffFileBody) {
    this.#lines = earlier ? earlier.#lines : new FileLines(file, look);
    this.headTarget = toHeadTarget(file.path);
    const thread = getInlineReviewThreadState({ reviewTarget: this.headTarget, reviewActions: reviews });
    this.headHeight = thread?.height ?? 0;
    if (this.isStatus) this.#rows = [this.#buildStatusRow()];
    else if (reviews) this.#rows = this.#buildRows(reviews);
    const last = this.#rows?.at(-1);
    this.height = (last ? last.top + last.height : this.headHeight + this.#lines.height) + DIFF_BODY_BORDER_HEIGHT;
  }

  get isStatus(): boolean {
    const { status } = this.#lines.file;
    return status === "binary" || status === "too_large";
  }

  get look(): DiffDocumentLook {
    return this.#lines.look;
  }

  /** Of the line numbers. */
  get gutterWidth(): number {
    return this.#lines.gutterWidth;
  }

  /** As wide as the view, or wider where long lines go on to the right. */
  get contentWidth(): number {
    return this.isStatus ? this.look.viewportWidth : this.#lines.contentWidth;
  }

  get rows(): readonly DiffDocumentRow[] {
    return (this.#rows ??= this.#buildRows());
  }

  #buildStatusRow(): DiffStatusRow {
    const { labels, typography } = this.look;
    const label = this.#lines.file.status === "binary" ? labels.binary : labels.tooLarge;
    return { kind: "status", index: 0, top: this.headHeight, height: typography.lineHeight + STATUS_ROW_EXTRA, label };
  }

  #buildRows(reviews?: Reviews): DiffLineRow[] {
    let top = this.headHeight;
    return this.#lines.cells.map((cells, index) => {
      const reviewHeight = reviews ? measureReviews(cells, reviews) : 0;
      const height = this.#lines.rowHeight(index) + reviewHeight;
      const row: DiffLineRow = { kind: "line", index, top, height, cells, reviewHeight };
      top += height;
      return row;
    });
  }
}

function measureReviews(cells: readonly (DiffCell | null)[], reviewActions: Reviews): number {
  const heights = cells.map(
    (cell) => getInlineReviewThreadState({ reviewTarget: cell?.source.reviewTarget, reviewActions })?.height ?? 0,
  );
  return Math.max(...heights);
}

/** One past the last line. */
function largestLineNumber({ hunks }: CheckoutDiffFile): number {
  let largest = 0;
  for (const { oldStart, oldCount, newStart, newCount } of hunks)
    largest = Math.max(largest, oldStart + oldCount, newStart + newCount);
  return largest;
}

export function lineNumberGutterWidth(maximumLineNumber: number, fontSize: number): number {
  return Math.max(2, String(maximumLineNumber).length) * Math.ceil(0.62 * fontSize) + 12;
}
