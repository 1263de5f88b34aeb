import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { getReviewDraftStore } from "@/session/reviews/review-draft-store";
import { StrayComments, type ShownDiff } from "@/session/reviews/stray-comments";

interface Options extends ShownDiff {
  /** False as long as it is not known what is compared. */
  enabled: boolean;
}

/** Lets the comments on a diff come along when another one takes its place by itself. */
export function useStrayComments({ reviewDraftKey, diffFiles, isComparisonChosen, enabled }: Options): void {
  const [strays] = useState(() => new StrayComments(getReviewDraftStore()));
  const returns = useStore(getReviewDraftStore(), (state) => state.returns);
  useEffect(() => {
    if (enabled && returns > 0) strays.follow({ reviewDraftKey, diffFiles, isComparisonChosen });
  }, [strays, returns, reviewDraftKey, diffFiles, isComparisonChosen, enabled]);
}
