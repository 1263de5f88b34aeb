import { splitGraphemes } from "unicode-segmenter/grapheme";
import { firstIndex } from "./first-index";
import type { DiffTextMeasurer } from "./text-measurer";

/**
 * One line of code, and where each of its characters stands. Offsets count code units of the text, and lie between
 * characters as readers see them; x counts from the line's start.
 */
export interface MeasuredText {
  width: number;
  xAt: (offset: number) => number;
  /** The last offset that is not right of x. */
  offsetBefore: (x: number) => number;
  /** The offset after this one, or the text's end. */
  offsetAfter: (offset: number) => number;
}

const TAB_STOP = 4;
/** As many characters are shaped together, which bounds the work for a line of any length. */
const MOST_SHAPED = 64;
/** Sums of fractions come out a little too small or too large. */
const TOLERANCE = 0.001;

/** Almost all code: nothing has to be looked at one by one. */
class EvenText implements MeasuredText {
  readonly width: number;
  readonly #length: number;
  readonly #step: number;

  constructor(length: number, step: number) {
    this.#length = length;
    this.#step = step;
    this.width = length * step;
  }

  xAt(offset: number): number {
    return offset * this.#step;
  }

  offsetBefore(x: number): number {
    return Math.max(0, Math.min(this.#length, Math.floor((x + TOLERANCE) / this.#step)));
  }

  offsetAfter(offset: number): number {
    return Math.min(this.#length, offset + 1);
  }
}

/**
 * Splits a text into parts that are measured differently: a tab, printable ASCII, and all other characters. The
 * latter take the ASCII character before them along, since they may begin with its accent.
 */
const runs = /\t|[ -~]+(?![^\t -~])|[ -~]?[^\t -~]+/g;
const isPrintable = (text: string) => /^[ -~]*$/.test(text);

class UnevenText implements MeasuredText {
  readonly width: number;
  /** Of each character, and at last the text's end. */
  readonly #offsets: number[] = [];
  readonly #lefts: number[] = [];

  constructor(text: string, measurer: DiffTextMeasurer) {
    const { characterWidth } = measurer;
    let left = 0;
    let column = 0;
    const add = (offset: number, width: number) => {
      this.#offsets.push(offset);
      this.#lefts.push(left);
      left += width;
      column += 1;
    };
    for (const { 0: run, index } of text.matchAll(runs)) {
      if (run === "\t") {
        const spaces = TAB_STOP - (column % TAB_STOP);
        add(index, spaces * measurer.measureCluster(" "));
        column += spaces - 1;
      } else if (characterWidth !== null && isPrintable(run)) {
        for (let offset = index; offset < index + run.length; offset += 1) add(offset, characterWidth);
      } else {
        const clusters = [...splitGraphemes(run)];
        let offset = index;
        for (let first = 0; first < clusters.length; first += MOST_SHAPED) {
          const together = clusters.slice(first, first + MOST_SHAPED);
          const widths = together.map(measurer.measureCluster);
          const sum = widths.reduce((total, width) => total + width, 0);
          // Letters that join, or move together, take another width than each by itself.
          const scale = sum > 0 ? measurer.measure(together.join("")) / sum : 1;
          for (const [place, cluster] of together.entries()) {
            add(offset, widths[place]! * scale);
            offset += cluster.length;
          }
        }
      }
    }
    this.#offsets.push(text.length);
    this.#lefts.push(left);
    this.width = left;
  }

  #indexOf(offset: number): number {
    return Math.max(0, firstIndex(0, this.#offsets.length, (index) => this.#offsets[index]! > offset) - 1);
  }

  xAt(offset: number): number {
    return this.#lefts[this.#indexOf(offset)]!;
  }

  offsetBefore(x: number): number {
    const next = firstIndex(0, this.#lefts.length, (index) => this.#lefts[index]! > x + TOLERANCE);
    return this.#offsets[Math.max(0, next - 1)]!;
  }

  offsetAfter(offset: number): number {
    return this.#offsets[Math.min(this.#offsets.length - 1, this.#indexOf(offset) + 1)]!;
  }
}

export function measureText(text: string, measurer: DiffTextMeasurer): MeasuredText {
  const { characterWidth } = measurer;
  if (characterWidth !== null && isPrintable(text)) return new EvenText(text.length, characterWidth);
  return new UnevenText(text, measurer);
}

/** The width of the widest of many texts, almost all of which need no look at their characters. */
export function measureWidest(texts: readonly string[], measurer: DiffTextMeasurer): number {
  const { characterWidth } = measurer;
  let longest = 0;
  let widest = 0;
  for (const text of texts) {
    if (characterWidth !== null && isPrintable(text)) longest = Math.max(longest, text.length);
    else widest = Math.max(widest, measureText(text, measurer).width);
  }
  return Math.max(widest, longest * (characterWidth ?? 0));
}

/** Where each of the lines begins that a text takes when it may be this wide. It breaks at any character. */
export function wrapText(text: MeasuredText, available: number): number[] {
  const starts = [0];
  let start = 0;
  for (;;) {
    const left = text.xAt(start);
    if (text.width - left <= available + TOLERANCE) return starts;
    const next = Math.max(text.offsetBefore(left + available), text.offsetAfter(start));
    // A last character that is wider than the line.
    if (text.xAt(next) >= text.width) return starts;
    starts.push(next);
    start = next;
  }
}

/** The offset that a pointer means: the one closer to it of a character's two ends. */
export function nearestOffset(text: MeasuredText, x: number): number {
  const before = text.offsetBefore(Math.max(0, x));
  const after = text.offsetAfter(before);
  return x <= (text.xAt(before) + text.xAt(after)) / 2 ? before : after;
}
