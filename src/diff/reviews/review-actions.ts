import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { ReviewDraftComment } from "@/session/reviews/review-comment";
import type { UnsavedComment } from "./unsaved-comment";

/** The one comment that is being written. */
export interface ReviewEditor {
  target: ReviewTarget;
  /** Null for a new one. */
  commentId: string | null;
  /** The text that it opened with. */
  body: string;
}

/** What a diff shows of its review, and how one takes part in it. */
export interface ReviewActions {
  /** By the key of the line's target. */
  commentsByTarget: ReadonlyMap<string, readonly ReviewDraftComment[]>;
  editor: ReviewEditor | null;
  /** What is typed in the editor. It changes without anything being drawn. */
  unsaved?: UnsavedComment | undefined;
  onStartComment: (target: ReviewTarget) => void;
  onEditComment: (target: ReviewTarget, comment: ReviewDraftComment) => void;
  onCancelEditor: () => void;
  onSaveEditor: (text: string) => void;
  onDeleteComment: (id: string) => void;
}
