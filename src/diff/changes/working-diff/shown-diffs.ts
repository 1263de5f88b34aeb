import { createStore } from "zustand/vanilla";
import type { CommentedLine } from "@/session/reviews/review-comment";
import type { ShownDiff } from "./shown-diff";

/** What the views of one workspace's changes have in common. */
interface SharedDiff {
  readonly views: number;
  /** Undefined until the first view has decided it. */
  readonly shown?: ShownDiff | undefined;
  /** Of the comments that are being written, in whichever view. */
  readonly writtenLines: readonly CommentedLine[];
}

const none: SharedDiff = { views: 0, writtenLines: [] };

/**
 * What is shown of the changes of each workspace that has a view of them. They all show the same comparison: a list of
 * uncommitted files beside a diff of committed ones would let people commit what they have not seen.
 */
export const shownDiffs = createStore<ReadonlyMap<string, SharedDiff>>(() => new Map());

export const selectSharedDiff = (diffs: ReadonlyMap<string, SharedDiff>, place: string): SharedDiff =>
  diffs.get(place) ?? none;

function change(place: string, revise: (shared: SharedDiff) => Partial<SharedDiff>): void {
  shownDiffs.setState((diffs) => {
    const before = selectSharedDiff(diffs, place);
    const next = new Map(diffs).set(place, { ...before, ...revise(before) });
    if (next.get(place)?.views === 0) next.delete(place);
    return next;
  }, true);
}

/** To be called for each view. Gives back what ends that. */
export function joinShownDiff(place: string): () => void {
  change(place, ({ views }) => ({ views: views + 1 }));
  return () => change(place, ({ views }) => ({ views: views - 1 }));
}

/** Shows another diff in all views, unless one of them has been quicker: then this one has to decide anew. */
export function replaceShownDiff(place: string, before: ShownDiff | undefined, next: ShownDiff): void {
  if (next !== before && selectSharedDiff(shownDiffs.getState(), place).shown === before)
    change(place, () => ({ shown: next }));
}

/** Keeps the line of a comment in all views for as long as it is written. Gives back what ends that. */
export function holdWrittenLine(place: string, line: CommentedLine): () => void {
  change(place, ({ writtenLines }) => ({ writtenLines: [...writtenLines, line] }));
  return () => change(place, ({ writtenLines }) => ({ writtenLines: writtenLines.filter((each) => each !== line) }));
}
