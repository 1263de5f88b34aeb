import type { DiffLine, DiffToken } from "@/protocol/checkout-records";
import type { DiffSide, ReviewTarget } from "@/protocol/numbered-diff-rows";
import { measureText, wrapText, type MeasuredText } from "./measured-text";
import type { DiffTextMeasurer } from "./text-measurer";

interface DiffCellSource {
  type: DiffLine["type"];
  content: string;
  tokens?: readonly DiffToken[] | undefined;
  lineNumber: number | null;
  /** Null for the line that heads a hunk. */
  reviewTarget: ReviewTarget | null;
  hunkIndex: number;
  lineIndex: number;
  side: DiffSide;
}

/** A part of the line with one class of highlighting. */
export interface DiffTextRun {
  start: number;
  end: number;
  style: string | null;
}

/** A line of a file on one side. What only painting and pointing need is worked out when it is first read. */
export class DiffCell {
  readonly source: DiffCellSource;
  readonly #measurer: DiffTextMeasurer;
  /** Null where long lines don't wrap. */
  readonly #available: number | null;
  #text: MeasuredText | undefined;
  #lineStarts: number[] | undefined;
  #runs: DiffTextRun[] | undefined;

  constructor(source: DiffCellSource, measurer: DiffTextMeasurer, available: number | null) {
    this.source = source;
    this.#measurer = measurer;
    this.#available = available;
  }

  get text(): MeasuredText {
    return (this.#text ??= measureText(this.source.content, this.#measurer));
  }

  /** Where each line begins that it takes on the screen: at least one. */
  get lineStarts(): readonly number[] {
    return (this.#lineStarts ??= this.#available === null ? [0] : wrapText(this.text, this.#available));
  }

  /** All of the line. A host whose colours end early, or belong to another text, gets them ignored. */
  get runs(): readonly DiffTextRun[] {
    return (this.#runs ??= buildRuns(this.source));
  }
}

function buildRuns({ type, content, tokens = [] }: DiffCellSource): DiffTextRun[] {
  const plain = { start: 0, end: content.length, style: null };
  if (type === "header" || tokens.map(({ text }) => text).join("") !== content) return [plain];
  const runs: DiffTextRun[] = [];
  let start = 0;
  for (const { text, style } of tokens) {
    if (!text) continue;
    const end = start + text.length;
    const last = runs.at(-1);
    if (last?.style === style) last.end = end;
    else runs.push({ start, end, style });
    start = end;
  }
  return runs;
}
