import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { ReviewActions } from "./review-actions";

interface InlineReviewThreadProps {
  reviewTarget: ReviewTarget;
  reviewActions: ReviewActions;
  /** The room that the diff has left for it. */
  height: number;
  viewportWidth?: number;
  pinToViewport?: boolean;
  testID?: string;
}

/** The comments on one line, and the editor while it is there. */
export function InlineReviewThread(_props: InlineReviewThreadProps) {
  return null;
}
