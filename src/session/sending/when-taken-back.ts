import { flushDraftPersistStorage } from "../drafts/draft-store.ts";
import { catchUpWithOtherTabs } from "../kept-queues.ts";
import { flushReviewDrafts } from "../reviews/review-draft-store.ts";

/**
 * Whoever sent a message takes its text back as soon as they hear of a failure. Resolves when that is written: until then
 * the device has no other copy than the one that is kept while the message is on its way.
 */
export async function whenTakenBack(): Promise<void> {
  await new Promise<void>((resolve) => setTimeout(resolve, 0));
  await Promise.all([flushDraftPersistStorage(), flushReviewDrafts(), catchUpWithOtherTabs()]);
}
