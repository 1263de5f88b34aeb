import type { CheckoutDiff } from "@/replica/server-data/share-diff";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { findCommentedLine } from "@/session/reviews/find-commented-line";
import type { CommentedLine } from "@/session/reviews/review-comment";
import { canFollowComparison } from "@/session/reviews/review-draft-key";

export interface Comparison {
  /** Names it, and the review that belongs to it. */
  reviewDraftKey: string;
  mode: WorkingDiffComparison;
  baseRef: string | undefined;
  ignoreWhitespace: boolean;
}

/** What the views of a workspace have before them. */
export interface ShownDiff {
  readonly comparison: Comparison;
  /** Undefined until the host has sent it. */
  readonly diff: CheckoutDiff | undefined;
}

interface News {
  /** What the host says now of the comparison that is shown. */
  diff: CheckoutDiff | undefined;
  /** What the person, or the state of the checkout, asks for. */
  wanted: Comparison;
  wantedDiff: CheckoutDiff | undefined;
  /** The person has chosen it. */
  isChosen: boolean;
  /** It is not known yet whether another comparison is due, now that this one has nothing left. */
  isInDoubt: boolean;
  /** A file that the person has asked for and not seen yet. */
  askedPath: string | undefined;
  /** Of the comments that are being written. */
  writtenLines: readonly CommentedLine[];
  /** Of the comments that are there. */
  commentedLines: readonly CommentedLine[];
}

/**
 * What to show next; the same record when nothing changes. A comparison that the person has chosen is shown at once.
 * One that is due for another reason, such as an agent's commit, replaces the old diff only when it has been loaded,
 * and not while that would remove lines that have comments.
 */
export function resolveShownDiff(shown: ShownDiff, news: News): ShownDiff {
  const { diff, wanted, wantedDiff, isChosen, isInDoubt, writtenLines } = news;
  const { comparison } = shown;
  const isNextDue = wanted.reviewDraftKey !== comparison.reviewDraftKey;
  if (isNextDue) {
    const comesByItself = canFollowComparison(comparison.reviewDraftKey, wanted.reviewDraftKey, isChosen);
    if (!comesByItself || !shown.diff) return { comparison: wanted, diff: wantedDiff };
    if (wantedDiff && !wantedDiff.isFormer && !isHeld(shown.diff, wantedDiff, news))
      return { comparison: wanted, diff: wantedDiff };
  }
  const isNeeded = writtenLines.length > 0 || isNextDue || isInDoubt;
  if (diff === shown.diff || (isNeeded && hasNoFilesLeft(shown, diff))) return shown;
  return { comparison, diff };
}

/** Of a diff that is too large to show, a host may send the files up to where it stopped. */
const listShownFiles = (diff: CheckoutDiff | undefined) => (diff && !diff.diffTooLarge ? diff.files : []);

export const hasNoFilesLeft = ({ diff: before }: ShownDiff, diff: CheckoutDiff | undefined): boolean =>
  listShownFiles(before).length > 0 && listShownFiles(diff).length === 0;

export const hasFile = (diff: CheckoutDiff, wanted: string | undefined) =>
  listShownFiles(diff).some(({ path }) => path === wanted);

/** Whether the next diff would take away a line of which something is said. */
function isHeld(before: CheckoutDiff, next: CheckoutDiff, news: News): boolean {
  const { diff, askedPath, writtenLines, commentedLines } = news;
  if (hasFile(next, askedPath) && !hasFile(before, askedPath)) return false;
  const isLost = (line: CommentedLine) => !findCommentedLine(listShownFiles(next), line);
  if (writtenLines.some(isLost)) return true;
  return commentedLines.some((line) => diff && findCommentedLine(diff.files, line) && isLost(line));
}
