/*
 * Draws what belongs below one line of a diff, or nothing if there is neither a comment nor an
 * editor for it. What to show comes from the same function that reckons the height, so the two
 * agree as long as both get the same target and actions. Presses go on to `reviewActions`, with
 * the target or the comment's id filled in.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { isHeadTarget } from "./head-target";
import { InlineReviewComment } from "./inline-review-comment";
import { InlineReviewEditor } from "./inline-review-editor";
import {
  getInlineReviewThreadState,
  INLINE_REVIEW_GAP,
  INLINE_REVIEW_VERTICAL_PADDING,
} from "./inline-review-thread-state";
import type { ReviewActions } from "./review-actions";

interface InlineReviewThreadProps {
  reviewTarget: ReviewTarget;
  reviewActions: ReviewActions;
  /** The room that the diff has left for it. */
  height: number;
  testID?: string;
}

/** The comments on one line, and the editor while it is there: in the place of the comment that it changes, or last. */
export function InlineReviewThread({ reviewTarget, reviewActions, height, testID }: InlineReviewThreadProps) {
  const thread = getInlineReviewThreadState({ reviewTarget, reviewActions });
  if (!thread) return null;
  const { comments, hasEditor, editingCommentId } = thread;
  const { editor: opened, unsaved, onEditComment, onDeleteComment, onCancelEditor, onSaveEditor } = reviewActions;
  const { onWantOutdated } = reviewActions;
  // The key has the number of the opening in it, so opening the same text again mounts a new
  // editor, which then takes the focus.
  const editor = hasEditor && unsaved && (
    <InlineReviewEditor
      key={`${unsaved.key} ${opened?.opening}`}
      unsaved={unsaved}
      isLineGone={opened?.isLineGone === true}
      onCancel={onCancelEditor}
      onSave={onSaveEditor}
      testID="inline-review-editor"
    />
  );
  // False for a new comment, whose id is null, and also when the changed comment is grouped under
  // another target because its line is gone. The editor then comes last.
  const isEditorInPlace = comments.some(({ id }) => id === editingCommentId);
  return (
    <View testID={testID} style={[styles.thread, { minHeight: height }]}>
      {comments.map((comment) =>
        comment.id === editingCommentId ? (
          editor
        ) : (
          <InlineReviewComment
            key={comment.id}
            comment={comment}
            onEdit={() => onEditComment(reviewTarget, comment)}
            onDelete={() => onDeleteComment(comment.id)}
            onWant={isHeadTarget(reviewTarget) ? (isWanted) => onWantOutdated(comment.id, isWanted) : undefined}
          />
        ),
      )}
      {!isEditorInPlace && editor}
    </View>
  );
}

/**
 * Gap and padding are the constants of the height's sum: two plain comments take 2 * 72 + 6 + 2 *
 * 8 = 166.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  thread: {
    gap: INLINE_REVIEW_GAP,
    minWidth: 0,
    paddingVertical: INLINE_REVIEW_VERTICAL_PADDING,
    paddingHorizontal: spacing[3],
  },
}));
