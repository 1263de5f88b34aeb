import { Port } from "../../base/port.ts";

/** Removes the comments of a review that was sent, by its `reviewDraftKey`. Whoever keeps them connects here. */
export const clearReviewDraft = new Port<(review: { key: string }) => void>();
