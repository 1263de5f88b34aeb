import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { ReviewComment } from "@/session/reviews/review-comment";
import { isHeadTarget } from "./head-target";
import type { ReviewActions, ReviewEditor } from "./review-actions";

// A diff gives each line's comments their room before it draws them, so their heights are fixed.

export const INLINE_REVIEW_COMMENT_HEIGHT = 72;
/** For a comment that also shows what its line said. */
export const OUTDATED_COMMENT_HEIGHT = 96;
export const INLINE_REVIEW_EDITOR_HEIGHT = 132;
/** Between a comment and the next. */
export const INLINE_REVIEW_GAP = 6;
export const INLINE_REVIEW_VERTICAL_PADDING = 8;

export interface InlineReviewThreadState {
  comments: readonly ReviewComment[];
  hasEditor: boolean;
  editingCommentId: string | null;
  height: number;
}

type Target = ReviewTarget | null | undefined;

export function isInlineReviewEditorForTarget(editor: ReviewEditor | null | undefined, target: Target): boolean {
  if (!editor || !target) return false;
  const { filePath, side, lineNumber } = editor.target;
  return filePath === target.filePath && side === target.side && lineNumber === target.lineNumber;
}

/** Null for a line without comments, on which none is being written either. */
export function getInlineReviewThreadState({
  reviewTarget,
  reviewActions,
}: {
  reviewTarget: Target;
  reviewActions: Pick<ReviewActions, "commentsByTarget" | "editor"> | undefined;
}): InlineReviewThreadState | null {
  if (!reviewTarget || !reviewActions) return null;
  const { commentsByTarget, editor } = reviewActions;
  const comments = commentsByTarget.get(reviewTarget.key) ?? [];
  const hasEditor = isInlineReviewEditorForTarget(editor, reviewTarget);
  const editingCommentId = (hasEditor && editor?.commentId) || null;
  // The editor stands in the place of the comment that it changes.
  const rows = comments.filter(({ id }) => id !== editingCommentId).length;
  const items = rows + (hasEditor ? 1 : 0);
  if (items === 0) return null;
  const height =
    rows * (isHeadTarget(reviewTarget) ? OUTDATED_COMMENT_HEIGHT : INLINE_REVIEW_COMMENT_HEIGHT) +
    (hasEditor ? INLINE_REVIEW_EDITOR_HEIGHT : 0) +
    (items - 1) * INLINE_REVIEW_GAP +
    2 * INLINE_REVIEW_VERTICAL_PADDING;
  return { comments, hasEditor, editingCommentId, height };
}

/** Whether anything is said of a file, or is being written. */
export function hasReviews({ commentsByTarget, editor }: ReviewActions, path: string): boolean {
  if (editor?.target.filePath === path) return true;
  // As a list, since not every browser can search what a map gives.
  return [...commentsByTarget.keys()].some((key) => getTargetPath(key) === path);
}

/** A comment itself may know its file by an earlier name. */
export const getTargetPath = (key: string): string => key.replace(/:(old|new):\d+$/, "");
