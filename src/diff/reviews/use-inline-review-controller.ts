import { useState } from "react";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { toCommentedLine } from "@/session/reviews/find-commented-line";
import type { CommentedLine, ReviewDraftComment } from "@/session/reviews/review-comment";
import { canFollowComparison, getReviewPlace } from "@/session/reviews/review-draft-key";
import { getReviewDraftStore } from "@/session/reviews/review-draft-store";
import { useStableEvent } from "@/ui/use-stable-event";
import type { DiffLayout } from "../model/diff-look";
import { findShownLine } from "./find-shown-line";
import type { ReviewActions, ReviewEditor } from "./review-actions";
import { forgetUnsavedComments, openUnsavedComment, type UnsavedComment } from "./unsaved-comment";
import { useReviewComments } from "./use-review-comments";

interface Options {
  reviewDraftKey: string;
  diffFiles: readonly CheckoutDiffFile[];
  /** The person has chosen what is compared. */
  isComparisonChosen: boolean;
  /** How the diff shows its lines. */
  layout?: DiffLayout;
}

interface OpenEditor {
  reviewDraftKey: string;
  unsaved: UnsavedComment;
  /** The text that it opened with. */
  body: string;
}

/** The review of one comparison, as its diff shows it, and the one comment that is being written on it. */
export function useInlineReviewController({
  reviewDraftKey,
  diffFiles,
  isComparisonChosen,
  layout = "split",
}: Options): ReviewActions {
  const place = getReviewPlace(reviewDraftKey);
  const comments = useReviewComments(reviewDraftKey);
  const [open, setOpen] = useState<OpenEditor | null>(null);
  if (open && open.reviewDraftKey !== reviewDraftKey) {
    // An agent's commit does not close an open editor: its line is likely to be in the next diff too.
    const goesOn = canFollowComparison(open.reviewDraftKey, reviewDraftKey, isComparisonChosen);
    setOpen(goesOn ? { ...open, reviewDraftKey } : null);
  }
  const editor = open && placeEditor(open, diffFiles, layout);

  function openEditor(target: ReviewTarget, comment: ReviewDraftComment | null): void {
    forgetUnsavedComments(place, (unsaved) => unsaved === open?.unsaved && !unsaved.isChanged);
    const opened = { target, commentId: comment?.id ?? null, body: comment?.body ?? "" };
    const unsaved = openUnsavedComment(place, opened, (line) => findShownLine(diffFiles, line, layout));
    setOpen({ reviewDraftKey, unsaved, body: unsaved.text });
  }
  function closeEditor(): void {
    forgetUnsavedComments(place, (unsaved) => unsaved === open?.unsaved);
    setOpen(null);
  }

  return {
    commentsByTarget: groupCommentsByTarget(comments, diffFiles, layout),
    editor,
    unsaved: open?.unsaved,
    onStartComment: useStableEvent((target: ReviewTarget) => openEditor(target, null)),
    onEditComment: useStableEvent(openEditor),
    onCancelEditor: useStableEvent(closeEditor),
    onSaveEditor: useStableEvent((text: string) => {
      const body = text.trim();
      if (!editor || !body) return;
      const { comments: known, addComment, updateComment } = getReviewDraftStore().getState();
      const content = { ...toCommentedLine(editor.target), body };
      const { commentId } = editor;
      if (commentId !== null && known[commentId]) updateComment({ id: commentId, updates: content });
      // A message may have taken the comment along meanwhile, as it was before.
      else addComment({ key: reviewDraftKey, comment: content });
      closeEditor();
    }),
    onDeleteComment: useStableEvent((id: string) => {
      getReviewDraftStore().getState().deleteComment({ id });
      forgetUnsavedComments(place, ({ commentId }) => commentId === id);
      if (open?.unsaved.commentId === id) setOpen(null);
    }),
  };
}

/** Comments whose lines are not in the diff wait until they are. */
function groupCommentsByTarget(
  comments: readonly ReviewDraftComment[],
  diffFiles: readonly CheckoutDiffFile[],
  layout: DiffLayout,
): ReviewActions["commentsByTarget"] {
  const byTarget = new Map<string, ReviewDraftComment[]>();
  for (const comment of comments) {
    const key = findShownLine(diffFiles, comment, layout)?.key;
    if (key !== undefined) byTarget.set(key, [...(byTarget.get(key) ?? []), comment]);
  }
  return byTarget;
}

/** The open editor stays at its line number when an agent rewrites the line. */
function placeEditor(
  { unsaved, body }: OpenEditor,
  diffFiles: readonly CheckoutDiffFile[],
  layout: DiffLayout,
): ReviewEditor | null {
  const { line, commentId } = unsaved;
  const find = (wanted: CommentedLine) => findShownLine(diffFiles, wanted, layout);
  const target = find(line) ?? find({ ...line, lineText: undefined });
  return target && { target, commentId, body };
}
