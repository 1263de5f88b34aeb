import { flushDraftPersistStorage } from "../drafts/draft-store.ts";
import { catchUpWithOtherTabs } from "../kept-queues.ts";
import { flushReviewDrafts } from "../reviews/review-draft-store.ts";

/** Writes what has just come back, the text last: from then on its message no longer counts. */
export async function saveTakenBack(): Promise<void> {
  await flushReviewDrafts();
  await Promise.all([flushDraftPersistStorage(), catchUpWithOtherTabs()]);
}

/**
 * Whoever was making an agent takes its first message back as soon as they hear of a failure. Resolves when that is written:
 * until then the device has no other copy than the one that is kept while the agent is made.
 */
export async function whenTakenBack(): Promise<void> {
  await new Promise<void>((resolve) => setTimeout(resolve, 0));
  await saveTakenBack();
}
