import type { PullRequestTimelineItem } from "../../../../src/protocol/pull-request-messages.ts";
import type { Discussion, MergeRequest, Note } from "./gitlab-records.ts";

type TimelineComment = Extract<PullRequestTimelineItem, { kind: "comment" }>;

/** GitLab writes down a review as a note of its own, in these words. */
const reviews = new Map([
  ["approved this merge request", "approved"],
  ["requested changes", "changes_requested"],
] as const);
const takenBack = "unapproved this merge request";

/** What people have said and decided, the oldest first. */
export function describeDiscussions(
  discussions: readonly Discussion[],
  request: MergeRequest,
): PullRequestTimelineItem[] {
  const notes = discussions.flatMap(({ notes: all }) => all);
  const isTakenBack = (review: Note) =>
    notes.some(
      (note) =>
        note.system &&
        note.body === takenBack &&
        note.author?.username === review.author?.username &&
        note.created_at > review.created_at,
    );
  const items = discussions.flatMap((discussion) =>
    discussion.notes.flatMap((note): PullRequestTimelineItem[] => {
      const said = describeNote(note, request);
      if (!note.system) return [{ ...said, kind: "comment", ...describePlace(note, discussion, request) }];
      const reviewState = [...reviews].find(([words]) => note.body.startsWith(words))?.[1];
      return reviewState && !isTakenBack(note) ? [{ ...said, kind: "review", body: "", reviewState }] : [];
    }),
  );
  return items.toSorted((one, other) => one.createdAt - other.createdAt);
}

function describeNote({ id, body, author, created_at }: Note, { web_url }: MergeRequest) {
  return {
    id: `${id}`,
    author: author?.username ?? "unknown",
    authorUrl: author?.web_url ?? null,
    avatarUrl: author?.avatar_url ?? null,
    body,
    createdAt: Date.parse(created_at) || 0,
    url: `${web_url}#note_${id}`,
  };
}

/** A thread is resolved as a whole, and stands where its first note does. */
function describePlace(
  { resolved }: Note,
  { id, individual_note, notes }: Discussion,
  { diff_refs }: MergeRequest,
): Pick<TimelineComment, "threadId" | "threadIsResolved" | "location"> {
  if (individual_note) return {};
  const isResolved = notes[0]?.resolved ?? resolved ?? false;
  const thread = { threadId: id, threadIsResolved: isResolved };
  const position = notes[0]?.position;
  const path = position?.new_path ?? position?.old_path;
  if (!position || !path) return thread;
  const line = position.new_line ?? position.old_line;
  const start = position.line_range?.start;
  const startLine = start?.new_line ?? start?.old_line;
  // GitLab moves a position along to the newest version of the file for as long as its line is the same there.
  const isOutdated = Boolean(diff_refs?.head_sha && position.head_sha) && diff_refs?.head_sha !== position.head_sha;
  return {
    ...thread,
    location: {
      path,
      threadId: id,
      isResolved,
      isOutdated,
      ...(line && { line }),
      ...(startLine && startLine !== line && { startLine }),
    },
  };
}
