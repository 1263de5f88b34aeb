import { Text } from "@codemirror/state";
import { hashText } from "@/base/hash-text";

/** What it takes to recognise a text. */
export interface KnownText {
  /** Tells it apart from all others, and is short. */
  readonly mark: string;
  equals: (text: FileText) => boolean;
}

type LineSeparator = "\n" | "\r\n" | "\r";

const otherLineEnds: Record<LineSeparator, RegExp> = { "\n": /\r/, "\r\n": /\r(?!\n)|(?:^|[^\r])\n/, "\r": /\n/ };

/**
 * A text in lines, with what parts them. Never changes: an edit makes another one that shares nearly all lines with it,
 * so that a key does not copy a whole file.
 */
export class FileText implements KnownText {
  readonly lines: Text;
  /** The line ends are of several kinds. Then "\n" alone parts the lines, and each "\r" belongs to its line. */
  readonly hasMixedLineEnds: boolean;
  readonly #separator: LineSeparator;
  #mark: string | undefined;

  private constructor(lines: Text, separator: LineSeparator, hasMixedLineEnds: boolean) {
    this.lines = lines;
    this.hasMixedLineEnds = hasMixedLineEnds;
    this.#separator = separator;
  }

  static of(text: string): FileText {
    const first = (/\r\n?|\n/.exec(text)?.[0] ?? "\n") as LineSeparator;
    const hasMixedLineEnds = otherLineEnds[first].test(text);
    const separator = hasMixedLineEnds ? "\n" : first;
    return new FileText(Text.of(text.split(separator)), separator, hasMixedLineEnds);
  }

  /** Other lines, parted as these are. */
  withLines(lines: Text): FileText {
    return new FileText(lines, this.#separator, this.hasMixedLineEnds);
  }

  equals(other: FileText): boolean {
    const isPartedAlike = other.#separator === this.#separator && other.hasMixedLineEnds === this.hasMixedLineEnds;
    return isPartedAlike ? this.lines.eq(other.lines) : this.toString() === other.toString();
  }

  get mark(): string {
    return (this.#mark ??= hashText(this.toString()));
  }

  get length(): number {
    return this.lines.length + (this.lines.lines - 1) * (this.#separator.length - 1);
  }

  /** Copies all of it. */
  toString(): string {
    return this.lines.sliceString(0, undefined, this.#separator);
  }
}

/** A text of which nothing but its mark is left. */
export function textOfMark(mark: string): KnownText {
  const length = parseInt(mark, 36);
  return { mark, equals: (text) => text.length === length && text.mark === mark };
}
