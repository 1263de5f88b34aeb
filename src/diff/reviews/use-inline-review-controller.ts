import { useEffect, useState } from "react";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import {
  findCommentedFile,
  findLineInItsPlace,
  followLine,
  toCommentedLine,
} from "@/session/reviews/find-commented-line";
import type { CommentedLine, ReviewComment } from "@/session/reviews/review-comment";
import { canFollowComparison } from "@/session/reviews/review-draft-key";
import { getReviewDraftStore } from "@/session/reviews/review-draft-store";
import { getUnsavedComments, type UnsavedComment } from "@/session/reviews/unsaved-comments";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";
import type { DiffLayout } from "../model/diff-look";
import { findShownLine, toShownLine } from "./find-shown-line";
import { isHeadTarget, toHeadTarget } from "./head-target";
import type { ReviewActions, ReviewEditor } from "./review-actions";
import { useReviewComments } from "./use-review-comments";

interface Options {
  reviewDraftKey: string;
  diffFiles: readonly CheckoutDiffFile[];
  /** The person has chosen what is compared. */
  isComparisonChosen: boolean;
  /** How the diff shows its lines. */
  layout?: DiffLayout;
  /** False for who only lists the files. */
  showsLines?: boolean;
}

interface OpenEditor {
  reviewDraftKey: string;
  unsaved: UnsavedComment;
  /** The text that it opened with. */
  body: string;
  opening: number;
  /** Among the comments whose lines are gone. */
  isAtHead: boolean;
}

/** The review of one comparison, as its diff shows it, and the one comment that is being written on it. */
export function useInlineReviewController({
  reviewDraftKey,
  diffFiles,
  isComparisonChosen,
  layout = "split",
  showsLines = true,
}: Options): ReviewActions {
  const comments = useReviewComments(reviewDraftKey);
  const allUnsaved = getUnsavedComments();
  const [open, setOpen] = useState<OpenEditor | null>(null);
  if (open && open.reviewDraftKey !== reviewDraftKey) {
    // An agent's commit does not close an open editor: its line is likely to be in the next diff too.
    const goesOn = canFollowComparison(open.reviewDraftKey, reviewDraftKey, isComparisonChosen);
    setOpen(goesOn ? { ...open, reviewDraftKey } : null);
  }
  const unsaved = open?.unsaved;
  useEffect(() => unsaved?.hold(), [unsaved]);
  useEffect(() => {
    unsaved?.follow(reviewDraftKey, followLine(diffFiles, unsaved.getLineIn(reviewDraftKey)));
  }, [unsaved, diffFiles, reviewDraftKey]);

  // What was begun is in sight whenever nothing else is being written.
  const isActive = useRetainedPanelActive();
  useEffect(() => {
    if (isActive && showsLines) void allUnsaved.takeUp(reviewDraftKey);
  }, [allUnsaved, isActive, showsLines, reviewDraftKey]);
  const canTakeUp = isActive && showsLines && !open && diffFiles.length > 0;
  const takeUp = useStableEvent((key: string) => {
    const left = allUnsaved.findLeft(key, isComparisonChosen);
    if (!left) return;
    left.setCursor(null);
    setOpen({ reviewDraftKey: key, unsaved: left, body: left.text, opening: 0, isAtHead: false });
  });
  useEffect(() => {
    if (!canTakeUp) return;
    takeUp(reviewDraftKey);
    return allUnsaved.arrived.add(() => takeUp(reviewDraftKey));
  }, [canTakeUp, takeUp, reviewDraftKey, allUnsaved]);

  const editor = open && placeEditor(open, diffFiles, layout);
  function openEditor(target: ReviewTarget, comment: ReviewComment | null): void {
    const isHere = (each: UnsavedComment) =>
      findShownLine(diffFiles, each.getLineIn(reviewDraftKey), layout)?.key === target.key;
    const next =
      allUnsaved
        .list(reviewDraftKey)
        .find((each) => (comment ? each.commentId === comment.id : each.commentId === null && isHere(each))) ??
      allUnsaved.begin(reviewDraftKey, comment ?? toCommentedLine(diffFiles, target), comment ?? undefined);
    allUnsaved.forget((each) => each === unsaved && each !== next && !each.isChanged);
    next.setCursor(next.text.length);
    setOpen({
      reviewDraftKey,
      unsaved: next,
      body: next.text,
      opening: (open?.opening ?? 0) + 1,
      isAtHead: isHeadTarget(target),
    });
  }
  function closeEditor(): void {
    allUnsaved.forget((each) => each === unsaved);
    setOpen(null);
  }

  return {
    commentsByTarget: groupCommentsByTarget(comments, diffFiles, layout, editor),
    editor,
    unsaved,
    onStartComment: useStableEvent((target: ReviewTarget) => openEditor(target, null)),
    onEditComment: useStableEvent(openEditor),
    onCancelEditor: useStableEvent(closeEditor),
    onSaveEditor: useStableEvent((text: string) => {
      const body = text.trim();
      if (!unsaved || !body) return;
      const { comments: known, addComment, updateComment } = getReviewDraftStore().getState();
      const { commentId, line } = unsaved;
      if (commentId !== null && known[commentId]) updateComment({ id: commentId, updates: { body } });
      // A message may have taken the comment along meanwhile, as it was before.
      else addComment({ key: reviewDraftKey, comment: { ...line, body } });
      closeEditor();
    }),
    onDeleteComment: useStableEvent((id: string) => {
      getReviewDraftStore().getState().deleteComment({ id });
      allUnsaved.forget(({ commentId }) => commentId === id);
      if (unsaved?.commentId === id) setOpen(null);
    }),
    onWantOutdated: useStableEvent((id: string, isWanted: boolean) =>
      getReviewDraftStore().getState().setWantedOutdated({ id, isWanted }),
    ),
  };
}

/** Where comments stand whose lines are gone. */
const findHead = (diffFiles: readonly CheckoutDiffFile[], line: CommentedLine): ReviewTarget =>
  toHeadTarget(findCommentedFile(diffFiles, line)?.path);

function groupCommentsByTarget(
  comments: readonly ReviewComment[],
  diffFiles: readonly CheckoutDiffFile[],
  layout: DiffLayout,
  editor: ReviewEditor | null,
): ReviewActions["commentsByTarget"] {
  const byTarget = new Map<string, ReviewComment[]>();
  for (const comment of comments) {
    const { key } = findShownLine(diffFiles, comment, layout) ?? findHead(diffFiles, comment);
    // The editor shows it, which stays where the line was.
    if (editor?.commentId === comment.id && editor.target.key !== key) continue;
    byTarget.set(key, [...(byTarget.get(key) ?? []), comment]);
  }
  return byTarget;
}

/** The open editor stays where it is when an agent takes its line away. */
function placeEditor(
  { reviewDraftKey, unsaved, body, opening, isAtHead }: OpenEditor,
  diffFiles: readonly CheckoutDiffFile[],
  layout: DiffLayout,
): ReviewEditor {
  const { commentId } = unsaved;
  const line = unsaved.getLineIn(reviewDraftKey);
  const editor = { commentId, body, opening };
  const shown = findShownLine(diffFiles, line, layout);
  if (shown) return { ...editor, target: shown };
  const inItsPlace = isAtHead ? null : toShownLine(findLineInItsPlace(diffFiles, line), layout);
  return { ...editor, target: inItsPlace ?? findHead(diffFiles, line), isLineGone: true };
}
