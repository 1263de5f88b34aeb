import type { PullRequestTimelineItem } from "../../../../src/protocol/pull-request-messages.ts";
import type { Comment, Review, ReviewComment } from "./gitea-records.ts";

const reviewStates = new Map([
  ["APPROVED", "approved"],
  ["REQUEST_CHANGES", "changes_requested"],
  ["COMMENT", "commented"],
] as const);

const describeWords = ({ user, body, html_url }: Pick<Comment, "user" | "body" | "html_url">) => ({
  author: user?.login ?? "unknown",
  authorUrl: user?.html_url ?? null,
  avatarUrl: user?.avatar_url ?? null,
  body,
  url: html_url ?? "",
});
const readTime = (time: string | null | undefined) => Date.parse(time ?? "") || 0;
/** Reviews and comments are numbered apart. */
const nameReview = (id: number) => `review-${id}`;

/** All that people have said and decided, the oldest first. */
export function describeConversation(
  comments: readonly Comment[],
  reviews: readonly Review[],
  reviewComments: readonly ReviewComment[],
): PullRequestTimelineItem[] {
  const items: PullRequestTimelineItem[] = comments.map((comment) => ({
    ...describeWords(comment),
    kind: "comment",
    id: `${comment.id}`,
    createdAt: readTime(comment.created_at),
  }));
  for (const review of reviews) {
    // Others were only asked for, or are still being written.
    const reviewState = [...reviewStates].find(([state]) => state === review.state)?.[1];
    if (!reviewState) continue;
    items.push({
      ...describeWords(review),
      kind: "review",
      id: nameReview(review.id),
      createdAt: readTime(review.submitted_at),
      reviewState: review.dismissed ? "commented" : reviewState,
    });
  }
  for (const comment of reviewComments) {
    const { id, path, resolver, pull_request_review_id: review, created_at } = comment;
    const line = comment.position || comment.original_position;
    const isResolved = Boolean(resolver);
    // Gitea has no threads: what was said in one review of one line belongs together.
    const threadId = `${review}:${path}:${line}`;
    items.push({
      ...describeWords(comment),
      kind: "comment",
      id: `${id}`,
      createdAt: readTime(created_at),
      reviewId: nameReview(review),
      threadId,
      threadIsResolved: isResolved,
      location: { path, threadId, isResolved, ...(line && { line }) },
    });
  }
  return items.toSorted((one, other) => one.createdAt - other.createdAt);
}
