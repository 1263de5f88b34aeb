import type { PayloadOf } from "@/client/message-types";
import type { PullRequestTimelineError, PullRequestTimelineItem } from "@/protocol/pull-request-messages";
import { deriveIdentityColorName, identityColor } from "@/ui/theme/identity-colors";

type WireComment = Extract<PullRequestTimelineItem, { kind: "comment" }>;
type WireReview = Extract<PullRequestTimelineItem, { kind: "review" }>;

/** Where in the code a comment stands. */
export type PrActivityLocation = NonNullable<WireComment["location"]>;

interface Author {
  /** Behind the author's first letter. */
  avatarColor: string;
}
export type PrPaneComment = WireComment & Author;
export type PrPaneReview = WireReview & Author;
/** A comment on a pull request, or a review of it. */
export type PrPaneActivity = PrPaneComment | PrPaneReview;

export interface PrSingleEntry {
  kind: "single";
  id: string;
  activity: PrPaneActivity;
}
/** A conversation, mostly about a line of the code. */
export interface PrThreadEntry {
  kind: "thread";
  id: string;
  location?: PrActivityLocation;
  /** Missing where the forge does not say. */
  isResolved?: boolean;
  /** The first one opened it. */
  comments: PrPaneComment[];
}
export interface PrReviewEntry {
  kind: "review";
  id: string;
  review: PrPaneReview;
  threads: PrThreadEntry[];
}
/** What stands as one card in the list. */
export type PrTimelineEntry = PrSingleEntry | PrThreadEntry | PrReviewEntry;

/** What a host says of a pull request's activity, as the screen shows it. */
export interface PrTimeline {
  prNumber: number | null;
  error: PullRequestTimelineError | null;
  activity: PrPaneActivity[];
  entries: PrTimelineEntry[];
}

const deriveAvatarColor = (author: string): string => identityColor(deriveIdentityColorName(author.toLowerCase()));

/** An approval says something without a word; an empty comment does not. */
const saysSomething = (item: PullRequestTimelineItem) =>
  item.body.trim() !== "" || (item.kind === "review" && item.reviewState !== "commented");

/** Some hosts name nothing: then the place in the list has to do, or all of them would be taken for one. */
const toActivity = (item: PullRequestTimelineItem, index: number): PrPaneActivity => ({
  ...item,
  id: item.id || `${item.kind}-${index}`,
  avatarColor: deriveAvatarColor(item.author),
});

/** A forge is asked page by page: what is said meanwhile moves the rest, and a host tells the same thing twice. */
const dropRepeated = (activity: readonly PrPaneActivity[]): PrPaneActivity[] => [
  ...new Map(activity.map((item) => [`${item.kind}:${item.id}`, item])).values(),
];

export function readTimeline({ prNumber, items, error }: PayloadOf<"pull_request_timeline_response">): PrTimeline {
  const activity = dropRepeated(items.map(toActivity)).filter(saysSomething);
  return { prNumber, error, activity, entries: buildPrTimeline(activity) };
}

export function buildPrTimeline(activity: readonly PrPaneActivity[]): PrTimelineEntry[] {
  return nestThreadsUnderReviews(groupThreads(activity));
}

/** A forge may count comments and reviews each for themselves. */
const nameActivity = ({ kind, id }: PrPaneActivity) => (kind === "review" ? `review:${id}` : id);

/** A thread stands where its first comment does. */
function groupThreads(activity: readonly PrPaneActivity[]): (PrSingleEntry | PrThreadEntry)[] {
  const entries: (PrSingleEntry | PrThreadEntry)[] = [];
  const threads = new Map<string, PrThreadEntry>();
  for (const item of activity) {
    const threadId = item.kind === "comment" && (item.threadId || item.location?.threadId);
    if (!threadId) {
      entries.push({ kind: "single", id: nameActivity(item), activity: item });
      continue;
    }
    const known = threads.get(threadId);
    if (known) known.comments.push(item);
    else {
      const thread = beginThread(threadId, item);
      threads.set(threadId, thread);
      entries.push(thread);
    }
  }
  return entries;
}

function beginThread(threadId: string, first: PrPaneComment): PrThreadEntry {
  const { location } = first;
  const isResolved = location?.isResolved ?? first.threadIsResolved;
  return {
    kind: "thread",
    id: `thread:${threadId}`,
    ...(location && { location }),
    ...(isResolved !== undefined && { isResolved }),
    comments: [first],
  };
}

function nestThreadsUnderReviews(entries: readonly (PrSingleEntry | PrThreadEntry)[]): PrTimelineEntry[] {
  const threadsByReview = new Map<string, PrThreadEntry[]>();
  for (const entry of entries)
    if (entry.kind === "single" && entry.activity.kind === "review") threadsByReview.set(entry.activity.id, []);
  const findThreads = (entry: PrThreadEntry) => threadsByReview.get(entry.comments[0]?.reviewId ?? "");
  for (const entry of entries) if (entry.kind === "thread") findThreads(entry)?.push(entry);
  return entries.flatMap((entry): PrTimelineEntry[] => {
    if (entry.kind === "thread") return findThreads(entry) ? [] : [entry];
    const { id, activity } = entry;
    const threads = activity.kind === "review" ? threadsByReview.get(activity.id) : undefined;
    if (activity.kind !== "review" || !threads?.length) return [entry];
    return [{ kind: "review", id, review: activity, threads }];
  });
}
