import type { CheckoutDiffFile } from "../../protocol/checkout-records.ts";
import { findCommentedLine, followLine, fromOtherComparison, toCommentedLine } from "./find-commented-line.ts";
import { canFollowComparison, isComparisonOver } from "./review-draft-key.ts";
import { selectReviewComments, type KeptReviewDraftStore } from "./review-draft-store.ts";

export interface ShownDiff {
  reviewDraftKey: string;
  diffFiles: readonly CheckoutDiffFile[];
  /** The person has chosen what is compared. */
  isComparisonChosen: boolean;
}

/**
 * When an agent commits, the comparison on screen changes by itself, and comments would stay behind with a diff that is
 * no longer shown. This moves them to the new diff: those whose lines it has, and those whose lines no diff has any
 * more.
 */
export class StrayComments {
  readonly #store: KeptReviewDraftStore;
  #arrival: string | undefined;
  /**
   * The ids of the comments that stood in other diffs when this one was opened. Comments that are added there later are
   * left alone: another tab may be at work on that diff.
   */
  #ids: readonly string[] = [];

  constructor(store: KeptReviewDraftStore) {
    this.#store = store;
  }

  /** To be called with each diff that is shown, once it has been loaded, and when comments have come back. */
  follow({ reviewDraftKey, diffFiles, isComparisonChosen }: ShownDiff): void {
    const { comments, lines, returns, moveComments } = this.#store.getState();
    const arrival = JSON.stringify([reviewDraftKey, isComparisonChosen, returns]);
    if (this.#arrival !== arrival) {
      this.#arrival = arrival;
      this.#ids = Object.values(comments).flatMap(({ reviewDraftKey: from, comment }) =>
        canFollowComparison(from, reviewDraftKey, isComparisonChosen) ? [comment.id] : [],
      );
    }
    const moves = this.#ids.flatMap((id) => {
      const held = comments[id];
      if (!held) return [];
      const line = fromOtherComparison({ ...held.comment, seen: lines[id] });
      const found = findCommentedLine(diffFiles, line);
      if (!found && !lines[id]?.isGone && !isComparisonOver(held.reviewDraftKey, reviewDraftKey)) return [];
      return [{ id, key: reviewDraftKey, line: found ? toCommentedLine(diffFiles, found.cell) : line }];
    });
    const moved = new Set(moves.map(({ id }) => id));
    this.#ids = this.#ids.filter((id) => !moved.has(id));
    moveComments(moves);
    this.#seeLines(reviewDraftKey, diffFiles);
  }

  /** An agent changes a few lines at a time, so a line is found by what stood around it a moment ago. */
  #seeLines(key: string, diffFiles: readonly CheckoutDiffFile[]): void {
    const state = this.#store.getState();
    const seen = selectReviewComments(state, key).map(
      (comment) => [comment.id, followLine(diffFiles, comment).seen] as const,
    );
    state.seeLines(Object.fromEntries(seen));
  }
}
