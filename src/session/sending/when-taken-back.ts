import { flushDraftPersistStorage } from "../drafts/draft-store.ts";
import { catchUpWithOtherTabs } from "../kept-queues.ts";
import { flushReviewDrafts } from "../reviews/review-draft-store.ts";

/** Writes what has left drafts and queues, and what has come back. The comments of a review go before the text. */
export async function saveMovedTexts(): Promise<void> {
  await flushReviewDrafts();
  await Promise.all([flushDraftPersistStorage(), catchUpWithOtherTabs()]);
}

/**
 * Whoever was making an agent takes its first message back as soon as they hear of a failure. Resolves when that is written:
 * until then the device has no other copy than the one that is kept while the agent is made.
 */
export async function whenTakenBack(): Promise<void> {
  await new Promise<void>((resolve) => setTimeout(resolve, 0));
  await saveMovedTexts();
}
