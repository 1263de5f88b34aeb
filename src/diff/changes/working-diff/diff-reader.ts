import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import type { CheckoutDiff } from "@/replica/server-data/share-diff";
import { canFollowComparison } from "@/session/reviews/review-draft-key";
import { DiffPlace } from "../../surface/diff-place";
import { hasFile, type ShownDiff } from "./shown-diff";

/** Who looks at a workspace's changes in one of its views. */
export interface DiffReader {
  /** What this view showed last. */
  readonly shown: ShownDiff;
  /** Where the reader is in each comparison. */
  readonly places: Readonly<Record<WorkingDiffComparison, DiffPlace>>;
  /**
   * Set when this comparison has replaced another one without the person choosing it: which one that was, and the
   * count of the reader's moves in this one at that time.
   */
  readonly previous?: { readonly mode: WorkingDiffComparison; readonly moves: number };
}

export function createDiffReader(shown: ShownDiff): DiffReader {
  const place = new DiffPlace();
  return { shown, places: { uncommitted: place, base: place.copy() } };
}

interface Doings {
  /** The person has chosen what is compared. */
  isChosen: boolean;
  /** The reader is writing a comment. */
  isWriting: boolean;
}

/** The reader with the diff that is shown now; the same record when it is the one that they have. */
export function followShownDiff(reader: DiffReader, shown: ShownDiff, doings: Doings): DiffReader {
  const { comparison, diff } = reader.shown;
  const next = shown.comparison.reviewDraftKey;
  // Until the views have decided what they show, each drawing brings a new record of the same.
  if (next === comparison.reviewDraftKey) return shown.diff === diff ? reader : { ...reader, shown };
  const comesByItself = canFollowComparison(comparison.reviewDraftKey, next, doings.isChosen);
  if (!comesByItself || !diff || !shown.diff) return { shown, places: reader.places };
  return { shown, ...takeReaderAlong(reader, shown.comparison.mode, shown.diff, doings.isWriting) };
}

/**
 * Keeps the reader at the file that they are reading. Where the next diff lacks it, they are where they last were in
 * that comparison. When the earlier comparison comes back, so does their place in it, unless they have moved
 * meanwhile.
 */
function takeReaderAlong(
  { shown, places, previous }: DiffReader,
  next: WorkingDiffComparison,
  diff: CheckoutDiff,
  isWriting: boolean,
): Pick<DiffReader, "places" | "previous"> {
  const { mode } = shown.comparison;
  if (next === mode) return { places, ...(previous && { previous }) };
  const here = places[mode];
  const comesBack = !isWriting && previous?.mode === next && previous.moves === here.moves;
  const place = comesBack || !hasFile(diff, here.path) ? places[next] : here.copy();
  return { places: { ...places, [next]: place }, previous: { mode, moves: place.moves } };
}
