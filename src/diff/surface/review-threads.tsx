import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { DiffFileBody } from "../model/file-body";
import { InlineReviewThread } from "../reviews/inline-review-thread";
import { getInlineReviewThreadState } from "../reviews/inline-review-thread-state";
import type { ReviewActions } from "../reviews/review-actions";

interface Props {
  body: DiffFileBody;
  reviewActions: ReviewActions;
}

/** The comments on a file's lines, each in the room that the document has left below its line. */
export function ReviewThreads({ body, reviewActions }: Props) {
  const { viewportWidth } = body.look;
  return body.rows.flatMap((row) => {
    if (row.kind !== "line" || row.reviewHeight === 0) return [];
    const width = viewportWidth / row.cells.length;
    const top = row.top + row.height - row.reviewHeight;
    return row.cells.flatMap((cell, index) => {
      const reviewTarget = cell?.source.reviewTarget;
      const thread = getInlineReviewThreadState({ reviewTarget, reviewActions });
      if (!reviewTarget || !thread) return [];
      const place = { top, left: index * width, width, height: row.reviewHeight };
      return (
        // The editor is not mounted anew when its line gets another number.
        <View key={thread.hasEditor ? "editor" : reviewTarget.key} style={[styles.thread, place]}>
          <InlineReviewThread reviewTarget={reviewTarget} reviewActions={reviewActions} height={row.reviewHeight} />
        </View>
      );
    });
  });
}

const styles = StyleSheet.create({
  thread: { position: "absolute", zIndex: 1, userSelect: "text" },
});
