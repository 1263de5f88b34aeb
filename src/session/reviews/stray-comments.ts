import type { CheckoutDiffFile } from "../../protocol/checkout-records.ts";
import { findCommentedLine, toCommentedLine } from "./find-commented-line.ts";
import { canFollowComparison } from "./review-draft-key.ts";
import type { KeptReviewDraftStore } from "./review-draft-store.ts";

export interface ShownDiff {
  reviewDraftKey: string;
  diffFiles: readonly CheckoutDiffFile[];
  /** The person has chosen what is compared. */
  isComparisonChosen: boolean;
}

/**
 * When an agent commits, what is compared changes by itself, and comments would stay behind with a diff that is no
 * longer shown. Those whose lines the next diff holds come along, now or when it has been loaded.
 */
export class StrayComments {
  readonly #store: KeptReviewDraftStore;
  #arrival: string | undefined;
  /** What was elsewhere when this diff came, and nothing later: another tab may be at work on another diff. */
  #ids: readonly string[] = [];

  constructor(store: KeptReviewDraftStore) {
    this.#store = store;
  }

  /** To be called with each diff that is shown, and when comments have come back. */
  follow({ reviewDraftKey, diffFiles, isComparisonChosen }: ShownDiff): void {
    const { comments, returns, moveComments } = this.#store.getState();
    const arrival = JSON.stringify([reviewDraftKey, isComparisonChosen, returns]);
    if (this.#arrival !== arrival) {
      this.#arrival = arrival;
      this.#ids = Object.values(comments).flatMap(({ reviewDraftKey: from, comment }) =>
        canFollowComparison(from, reviewDraftKey, isComparisonChosen) ? [comment.id] : [],
      );
    }
    const moves = this.#ids.flatMap((id) => {
      const found = comments[id] && findCommentedLine(diffFiles, comments[id].comment);
      return found ? [{ id, key: reviewDraftKey, line: toCommentedLine(found.cell) }] : [];
    });
    const moved = new Set(moves.map(({ id }) => id));
    this.#ids = this.#ids.filter((id) => !moved.has(id));
    moveComments(moves);
  }
}
