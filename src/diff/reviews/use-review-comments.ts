import { shallow } from "zustand/shallow";
import { useStoreWithEqualityFn } from "zustand/traditional";
import type { ReviewComment } from "@/session/reviews/review-comment";
import { getReviewDraftStore, selectReviewComments } from "@/session/reviews/review-draft-store";

/**
 * The comments of one comparison; the same list for as long as they are the same. Also in a hidden panel: what a message
 * has taken along must not be offered to the next one.
 */
export function useReviewComments(reviewDraftKey: string): readonly ReviewComment[] {
  return useStoreWithEqualityFn(getReviewDraftStore(), (state) => selectReviewComments(state, reviewDraftKey), shallow);
}
