import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { DiffDocumentModel } from "../model/diff-document";
import type { DiffFileBody } from "../model/file-body";
import { toHeadTarget } from "../reviews/head-target";
import { InlineReviewThread } from "../reviews/inline-review-thread";
import { getInlineReviewThreadState } from "../reviews/inline-review-thread-state";
import type { ReviewActions } from "../reviews/review-actions";

interface Props {
  body: DiffFileBody;
  reviewActions: ReviewActions;
}

/**
 * The comments on a file's lines, each in the room that the document has left below its line, and above all lines those
 * whose lines are gone.
 */
export function ReviewThreads({ body, reviewActions }: Props) {
  const { viewportWidth } = body.look;
  const { headTarget, headHeight } = body;
  const threads: { target: ReviewTarget; top: number; left: number; width: number; height: number }[] = [];
  if (headHeight > 0) threads.push({ target: headTarget, top: 0, left: 0, width: viewportWidth, height: headHeight });
  for (const row of body.rows) {
    if (row.kind !== "line" || row.reviewHeight === 0) continue;
    const { reviewHeight: height, cells } = row;
    const width = viewportWidth / cells.length;
    const top = row.top + row.height - height;
    for (const [index, cell] of cells.entries()) {
      const target = cell?.source.reviewTarget;
      if (target) threads.push({ target, top, left: index * width, width, height });
    }
  }
  return threads.map(({ target, ...place }) => {
    const thread = getInlineReviewThreadState({ reviewTarget: target, reviewActions });
    if (!thread) return null;
    return (
      // The editor is not mounted anew when its line gets another number.
      <View key={thread.hasEditor ? "editor" : target.key} style={[styles.thread, place]}>
        <InlineReviewThread reviewTarget={target} reviewActions={reviewActions} height={place.height} />
      </View>
    );
  });
}

/** Above the first file, the comments of which no file is left. */
export function HomelessReviews({ model, reviewActions }: { model: DiffDocumentModel; reviewActions: ReviewActions }) {
  const { headHeight: height } = model;
  if (height === 0) return null;
  return (
    <View style={[styles.thread, styles.homeless, { height }]}>
      <InlineReviewThread reviewTarget={toHeadTarget()} reviewActions={reviewActions} height={height} />
    </View>
  );
}

const styles = StyleSheet.create({
  thread: { position: "absolute", zIndex: 1, userSelect: "text" },
  homeless: { top: 0, left: 0, right: 0 },
});
