import { flushDraftPersistStorage } from "../drafts/draft-store.ts";
import { catchUpWithOtherTabs } from "../kept-queues.ts";
import { flushReviewDrafts } from "../reviews/review-draft-store.ts";

/** Writes what has left drafts and queues, and what has come back. The comments of a review go before the text. */
export async function saveMovedTexts(): Promise<void> {
  await flushReviewDrafts();
  await Promise.all([flushDraftPersistStorage(), catchUpWithOtherTabs()]);
}
