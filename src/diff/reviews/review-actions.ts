import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { ReviewComment } from "@/session/reviews/review-comment";
import type { UnsavedComment } from "@/session/reviews/unsaved-comments";

/** The one comment that is being written. */
export interface ReviewEditor {
  target: ReviewTarget;
  /** Null for a new one. */
  commentId: string | null;
  /** The text that it opened with. */
  body: string;
  /** Another number when the person opens it again: then it takes the focus. */
  opening?: number;
  /** When true, `target` is what stands in the line's place now. */
  isLineGone?: boolean;
}

/** What a diff shows of its review, and how one takes part in it. */
export interface ReviewActions {
  /** By the key of the line's target, or of a head's for those whose lines are gone. */
  commentsByTarget: ReadonlyMap<string, readonly ReviewComment[]>;
  editor: ReviewEditor | null;
  /** What is typed in the editor. It changes without anything being drawn. */
  unsaved?: UnsavedComment | undefined;
  onStartComment: (target: ReviewTarget) => void;
  onEditComment: (target: ReviewTarget, comment: ReviewComment) => void;
  onCancelEditor: () => void;
  onSaveEditor: (text: string) => void;
  onDeleteComment: (id: string) => void;
  /** Whether the next message takes along a comment whose line is gone. */
  onWantOutdated: (id: string, isWanted: boolean) => void;
}
