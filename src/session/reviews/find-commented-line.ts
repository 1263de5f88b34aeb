import { hashText } from "../../base/hash-text.ts";
import type { CheckoutDiffFile } from "../../protocol/checkout-records.ts";
import {
  buildNumberedDiffHunks,
  type DiffSide,
  type NumberedDiffCell,
  type NumberedDiffHunk,
  type NumberedDiffLine,
  type ReviewTarget,
} from "../../protocol/numbered-diff-rows.ts";
import type { CommentedLine, SeenLine } from "./review-comment.ts";

/** As far from a commented line as its surroundings are remembered. */
const REACH = 8;
/** So many unchanged lines a diff shows around its changes. */
const CONTEXT = 3;
/** So much of each line is kept. */
const KEPT_LENGTH = 200;
/** Letters and digits. Lines that say less are in every file, and in many places. */
const LANDMARK_LENGTH = 12;

export interface FoundLine {
  cell: NumberedDiffCell;
  line: NumberedDiffLine;
  hunk: NumberedDiffHunk;
}

/** What a diff shows of one side of a file. */
class SideLines {
  readonly lines: readonly FoundLine[];
  /** Several views look for the same comments, and a large file has many lines that say the same. */
  readonly found = new WeakMap<CommentedLine, FoundLine | null>();
  readonly #counts = new Map<string, number>();
  readonly #isWhole: boolean;
  #mark: string | undefined;

  constructor(hunks: readonly NumberedDiffHunk[], side: DiffSide, isWhole: boolean) {
    this.#isWhole = isWhole;
    this.lines = hunks.flatMap((hunk) =>
      hunk.lines.flatMap((line) => {
        const cell = side === "old" ? line.oldCell : line.newCell;
        return cell ? [{ cell, line, hunk }] : [];
      }),
    );
    for (const { cell } of this.lines) {
      const text = shorten(cell.content);
      this.#counts.set(text, (this.#counts.get(text) ?? 0) + 1);
    }
  }

  /** Tells all that is shown from anything else. */
  get mark(): string {
    return (this.#mark ??= hashText(this.lines.map(({ cell }) => cell.content).join("\n")));
  }

  /**
   * Whether no other line that can be seen has this text. Unless the whole file can be seen, the text must also be long
   * enough: a short one, such as a closing bracket, probably stands in the hidden part as well.
   */
  isLandmark(text: string): boolean {
    return this.#counts.get(text) === 1 && (this.#isWhole || saysMuch(text));
  }

  /** The closest first. It ends where the diff leaves lines out. */
  *#walk(index: number, step: 1 | -1, reach: number): Generator<string> {
    const { lineNumber } = this.lines[index]!.cell;
    for (let away = 1; away <= reach; away += 1) {
      const cell = this.lines[index + away * step]?.cell;
      if (cell?.lineNumber !== lineNumber + away * step) return;
      yield shorten(cell.content);
    }
  }

  /** The closest first, up to the first landmark. */
  around(index: number, step: 1 | -1): string[] {
    const texts: string[] = [];
    for (const text of this.#walk(index, step, REACH)) {
      texts.push(text);
      if (this.isLandmark(text)) break;
    }
    return texts;
  }

  /** The same up to this landmark; null when it is not there. */
  upTo(landmark: string, index: number, step: 1 | -1): string[] | null {
    if (!this.isLandmark(landmark)) return null;
    const texts: string[] = [];
    for (const text of this.#walk(index, step, 2 * REACH)) {
      texts.push(text);
      if (text === landmark) return texts;
    }
    return null;
  }
}

const saysMuch = (text: string) => (text.match(/[\p{L}\p{N}]/gu)?.length ?? 0) >= LANDMARK_LENGTH;
const shorten = (text: string) => text.slice(0, KEPT_LENGTH);

const sides = new WeakMap<CheckoutDiffFile, Record<DiffSide, SideLines>>();

/** A file's record stays the same for as long as its diff does. */
function getSides(file: CheckoutDiffFile): Record<DiffSide, SideLines> {
  const known = sides.get(file);
  if (known) return known;
  const hunks = buildNumberedDiffHunks(file);
  const isWhole = file.isNew || file.isDeleted;
  const both = { old: new SideLines(hunks, "old", isWhole), new: new SideLines(hunks, "new", isWhole) };
  sides.set(file, both);
  return both;
}

/** The file that a line was in, also under another name. */
export function findCommentedFile(
  files: readonly CheckoutDiffFile[],
  { filePath, seen }: Pick<CommentedLine, "filePath" | "seen">,
): CheckoutDiffFile | undefined {
  const find = (name: string) =>
    files.find(({ path }) => path === name) ?? files.find(({ oldPath }) => oldPath === name);
  if (!seen) return find(filePath);
  const found = find(seen.filePath) ?? find(seen.oldFilePath ?? filePath) ?? find(filePath);
  if (found || !seen.newFileMark) return found;
  // Of a new file no diff tells the earlier name.
  return files.find((file) => file.isNew && getSides(file).new.mark === seen.newFileMark);
}

/**
 * Compares the lines above a line (`step` -1) or below it (1) with `before`: the lines that stood there when the
 * commented line was seen last, the closest first. Many lines of a file have the same text, so `before` reaches up to a
 * landmark if there was one nearby: a line whose text stands in the file only once.
 */
function compareAround(lines: SideLines, index: number, step: 1 | -1, before: readonly string[]) {
  const text = shorten(lines.lines[index]!.cell.content);
  const last = before.at(-1);
  const upToSame = last === undefined ? null : lines.upTo(last, index, step);
  const now = upToSame ?? lines.around(index, step);
  const firstOther = before.findIndex((each, away) => each !== now[away]);
  const countTwins = (texts: readonly string[]) => texts.filter((each) => each === text).length;
  return {
    count: firstOther < 0 ? before.length : firstOther,
    /** As far as the diff shows them. */
    isSame: firstOther < 0 || firstOther === now.length,
    /** The landmark is still there, with whatever was written in between. */
    isUpToSame: upToSame !== null,
    hasSameTwins: countTwins(now) === countTwins(before),
    now,
  };
}

/** A line that says the same as the commented one, and how what is around it compares with what was. */
interface Candidate {
  cell: NumberedDiffCell;
  seen: SeenLine;
  above: ReturnType<typeof compareAround>;
  below: ReturnType<typeof compareAround>;
  /** Whether no other line says the same. */
  isOnlyOne: boolean;
  /** Whether a line is close by, and no other says the same as that. */
  isNear: (text: string) => boolean;
}

function compareSurroundings(lines: SideLines, index: number, seen: SeenLine): Candidate {
  const { cell } = lines.lines[index]!;
  return {
    cell,
    seen,
    above: compareAround(lines, index, -1, seen.above),
    below: compareAround(lines, index, 1, seen.below),
    isOnlyOne: lines.isLandmark(shorten(cell.content)),
    isNear: (text) => ([-1, 1] as const).some((step) => lines.upTo(text, index, step) !== null),
  };
}

/** How many lines around it are as they were. */
const countAgreement = ({ above, below }: Candidate) => above.count + below.count;
const countLandmarks = ({ above, below }: Candidate) => Number(above.isUpToSame) + Number(below.isUpToSame);

/**
 * By its own text, when no other line says or said the same, and a line from around it is still near:
 * `sendReceipt(order);`, though it now comes before `callKitchen(order);` and no longer after it.
 */
function isKnownByItself({ seen, isOnlyOne, isNear }: Candidate): boolean {
  return seen.isOnlyOne === true && isOnlyOne && [...seen.above, ...seen.below].some(isNear);
}

/**
 * By the landmark above it, with the same lines in between: the `}` that ends `function readRow() {`, whatever is written
 * below it.
 */
const isKnownFromAbove = ({ above }: Candidate) => above.isUpToSame && above.isSame;

/**
 * By the landmarks on both sides: `return null;` between `function readRow() {` and `function readCell() {`, though a line
 * was added in between. Not when the earlier neighbours are there more often than before: then an agent has probably
 * written a similar block beside the old one, to which this line may belong.
 */
function isKnownFromBothSides({ seen, above, below }: Candidate): boolean {
  const before = [...seen.above, ...seen.below];
  const isRepeated = [...above.now, ...below.now].filter((text) => before.includes(text)).length > before.length;
  return above.isUpToSame && below.isUpToSame && above.hasSameTwins && below.hasSameTwins && !isRepeated;
}

/**
 * By its number, where all that the diff shows around it is as it was: a `}` at the edge of a hunk, whose landmark is
 * hidden, before and after a commit.
 */
function isKnownByItsPlace(candidate: Candidate): boolean {
  const { seen, above, below } = candidate;
  if (!hasSameNumber(candidate) || !above.isSame || !below.isSame) return false;
  const hadLandmark = [seen.above, seen.below].some((texts) => saysMuch(texts.at(-1) ?? ""));
  if (hadLandmark) return countLandmarks(candidate) > 0;
  return countAgreement(candidate) >= Math.min(CONTEXT, seen.above.length + seen.below.length);
}

function hasSameNumber({ cell, seen }: Candidate): boolean {
  // What an agent writes does not change a line's number on the old side, so that number is the better proof.
  if (seen.oldLineNumber && cell.oldLineNumber) return cell.oldLineNumber === seen.oldLineNumber;
  // It is undefined for a line of another comparison, which may have been added there and not here.
  const isAsOld = seen.oldLineNumber === undefined || seen.oldLineNumber === cell.oldLineNumber;
  return isAsOld && cell.lineNumber === seen.lineNumber;
}

/** Whether a line that says the same is the one that was seen. */
function isSeenLine(candidate: Candidate): boolean {
  if (isKnownByItself(candidate) || isKnownFromAbove(candidate)) return true;
  // While a line was gone, a commit may have changed all numbers, and a similar block have taken its place.
  return !candidate.seen.isGone && (isKnownFromBothSides(candidate) || isKnownByItsPlace(candidate));
}

/**
 * Where a commented line stands in a diff: of those on its side that say the same, the one whose surroundings agree best, and
 * of equals the nearest. Null where none agree: a comment is better shown apart than on a stranger's line. Where no
 * surroundings are known, the nearest line that says the same is taken.
 */
export function findCommentedLine(files: readonly CheckoutDiffFile[], commented: CommentedLine): FoundLine | null {
  const file = findCommentedFile(files, commented);
  if (!file) return null;
  const all = getSides(file)[commented.side];
  const known = all.found.get(commented);
  if (known !== undefined) return known;
  const found = findAmong(all, commented);
  all.found.set(commented, found);
  return found;
}

function findAmong(all: SideLines, commented: CommentedLine): FoundLine | null {
  const { lineText, seen } = commented;
  const { lineNumber } = seen ?? commented;
  const hasSurroundings = seen && seen.above.length + seen.below.length > 0;
  if (lineText === undefined) return all.lines.find(({ cell }) => cell.lineNumber === lineNumber) ?? null;
  let found: FoundLine | null = null;
  let [best, distance] = [-1, Infinity];
  for (const [index, each] of all.lines.entries()) {
    if (each.cell.content !== lineText) continue;
    const candidate = hasSurroundings ? compareSurroundings(all, index, seen) : null;
    if (candidate && !isSeenLine(candidate)) continue;
    const agreement = candidate ? countAgreement(candidate) : 0;
    const away = Math.abs(each.cell.lineNumber - lineNumber);
    if (agreement < best || (agreement === best && away >= distance)) continue;
    [found, best, distance] = [each, agreement, away];
  }
  return found;
}

/** To be looked for in another comparison, where old lines have other numbers. */
export function fromOtherComparison({ seen, ...line }: CommentedLine): CommentedLine {
  if (!seen) return line;
  const { oldLineNumber: _, ...rest } = seen;
  return { ...line, seen: rest };
}

/** What stands by now where a line was that is gone. Null when the diff has nothing of its file. */
export function findLineInItsPlace(files: readonly CheckoutDiffFile[], commented: CommentedLine): FoundLine | null {
  const file = findCommentedFile(files, commented);
  if (!file) return null;
  const both = getSides(file);
  const all =
    both[commented.side].lines.length > 0 ? both[commented.side] : both[commented.side === "old" ? "new" : "old"];
  const { lineNumber } = commented.seen ?? commented;
  let found: FoundLine | null = null;
  let [best, distance] = [-1, Infinity];
  for (const [index, each] of all.lines.entries()) {
    const landmarks = commented.seen ? countLandmarks(compareSurroundings(all, index, commented.seen)) : 0;
    const away = Math.abs(each.cell.lineNumber - lineNumber);
    if (landmarks < best || (landmarks === best && away >= distance)) continue;
    [found, best, distance] = [each, landmarks, away];
  }
  return found;
}

/** What is to be remembered of a commented line, now that this diff is shown. */
export function followLine(files: readonly CheckoutDiffFile[], commented: CommentedLine): CommentedLine {
  const found = findCommentedLine(files, commented);
  if (found) return toCommentedLine(files, found.cell);
  return commented.seen ? { ...commented, seen: { ...commented.seen, isGone: true } } : commented;
}

/** What is to be remembered of a line of this diff. */
export function toCommentedLine(files: readonly CheckoutDiffFile[], target: ReviewTarget): CommentedLine {
  const { filePath, side, lineNumber, oldLineNumber, content } = target;
  const file = files.find(({ path }) => path === filePath);
  const all = file && getSides(file)[side];
  const index = all?.lines.findIndex(({ cell }) => cell.lineNumber === lineNumber) ?? -1;
  const line = { filePath, side, lineNumber, lineText: content };
  if (!all || index < 0) return line;
  const seen: SeenLine = {
    filePath,
    lineNumber,
    oldLineNumber,
    above: all.around(index, -1),
    below: all.around(index, 1),
  };
  if (file.oldPath !== undefined) seen.oldFilePath = file.oldPath;
  if (file.isNew) seen.newFileMark = all.mark;
  if (all.isLandmark(shorten(content))) seen.isOnlyOne = true;
  return { ...line, seen };
}
