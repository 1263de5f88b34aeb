/*
 * Flattens GitHub's comments, reviews and review threads into one timeline ordered by time. Each
 * of them passes through `describe` for its common fields, and then gets what is particular to its
 * kind. Hidden comments and unfinished reviews are left out on the way.
 */
import type { PullRequestTimelineItem } from "../../../../src/protocol/pull-request-messages.ts";
import type { GitHubConversation } from "./answers.ts";

type Comment = GitHubConversation["comments"]["nodes"][number];
type Said = Pick<Comment, "id" | "author" | "body" | "createdAt" | "url">;

/**
 * Times become milliseconds here, which is what the final sort subtracts.
 */
const describe = ({ id, author, body, createdAt, url }: Said) => ({
  id,
  // Somebody whose account is gone.
  author: author?.login ?? "ghost",
  authorUrl: author?.url,
  avatarUrl: author?.avatarUrl,
  body,
  createdAt: Date.parse(createdAt),
  url,
});

/**
 * Any other state, such as a dismissed review, isn't in the table and is shown as "commented".
 */
const reviewStates: Record<string, "approved" | "changes_requested"> = {
  APPROVED: "approved",
  CHANGES_REQUESTED: "changes_requested",
};

/** All kinds together, the oldest first. */
export function describeConversation(conversation: GitHubConversation): {
  items: PullRequestTimelineItem[];
  truncated: boolean;
} {
  const { comments, reviews, reviewThreads } = conversation;
  const items: PullRequestTimelineItem[] = [
    ...comments.nodes
      .filter(({ isMinimized }) => !isMinimized)
      .map((comment) => ({ kind: "comment" as const, ...describe(comment) })),
    ...reviews.nodes
      // One that is still being written is nobody else's business.
      .filter(({ state }) => state !== "PENDING")
      .map((review) => ({
        kind: "review" as const,
        ...describe({ ...review, createdAt: review.submittedAt ?? review.createdAt }),
        reviewState: reviewStates[review.state] ?? ("commented" as const),
      })),
    ...reviewThreads.nodes.flatMap(describeThread),
  ];
  const lists = [comments, reviews, reviewThreads];
  // Something is missing if an outer list has older entries or a thread has newer ones, as they
  // are read from opposite ends.
  return {
    items: items.toSorted((one, other) => one.createdAt - other.createdAt),
    truncated:
      lists.some(({ pageInfo }) => pageInfo.hasPreviousPage) ||
      reviewThreads.nodes.some(({ comments: { pageInfo } }) => pageInfo.hasNextPage),
  };
}

function describeThread(thread: GitHubConversation["reviewThreads"]["nodes"][number]) {
  const { id: threadId, isResolved, isOutdated, path } = thread;
  const line = thread.line ?? thread.originalLine;
  const startLine = thread.line === null ? thread.originalStartLine : thread.startLine;
  const location = {
    path,
    ...(line !== null && { line }),
    ...(startLine !== null && { startLine }),
    threadId,
    isResolved,
    isOutdated,
  };
  // Each comment becomes an item of its own. `threadId` lets clients put the thread together again
  // after the sort has mixed it with other items.
  return thread.comments.nodes.map((comment) => ({
    kind: "comment" as const,
    ...describe(comment),
    reviewId: comment.pullRequestReview?.id,
    threadId,
    threadIsResolved: isResolved,
    location,
  }));
}
