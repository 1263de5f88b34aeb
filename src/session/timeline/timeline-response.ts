import { dequal } from "dequal";
import { isSameList } from "../../base/is-same-list.ts";
import { matchSubmission } from "../message-submissions.ts";
import type { HeldTimeline } from "./live-events.ts";
import { mergePageEntries, sortEntries } from "./merge-page-entries.ts";
import { lastSeqOf, readPageEntry, type TimelineEntry } from "./timeline-entry.ts";
import { isTimelineResumeSnapshotAuthoritative } from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";
import {
  mergeTimelineCoverage,
  partsOf,
  touchesRange,
  type TimelineCatchUpCursor,
  type TimelineRange,
  type TimelineSpan,
} from "./timeline-range.ts";
import type { TimelineRecord } from "./timeline-record.ts";

/** How things stood when a page was asked for. */
export interface TimelinePageRequest {
  /** Up to where the timeline was held. */
  heldUpTo?: TimelineCatchUpCursor | undefined;
  /** Messages from here that the daemon had taken by then. */
  acceptedClientMessageIds: readonly string[];
  /** A page that was asked for later has told of another timeline since. */
  isOutdated?: boolean;
}

export interface TimelineResponseInput {
  payload: TimelinePage;
  held: HeldTimeline;
  request: TimelinePageRequest;
}

export interface TimelineResponseResult extends HeldTimeline {
  /** Whether the daemon has entries before the range. */
  older: "available" | "none" | "unchanged";
  /** Something after this place has to be fetched. */
  catchUpAfter?: TimelineCatchUpCursor;
}

/** Merges a fetched page into what is held of an agent's timeline. */
export function processTimelineResponse(input: TimelineResponseInput): TimelineResponseResult {
  return settleSubmissions(applyPage(input), input);
}

/**
 * Drops messages that the daemon had accepted before the page was asked for, and that the page lacks: the conversation
 * was rewound to before them.
 */
function settleSubmissions(
  merged: TimelineResponseResult,
  { payload, request }: TimelineResponseInput,
): TimelineResponseResult {
  const { submissions } = merged;
  const isComplete = isTimelineResumeSnapshotAuthoritative(payload) && !merged.catchUpAfter && !request.isOutdated;
  const isGone = (id: string) => request.acceptedClientMessageIds.includes(id);
  if (!isComplete || !submissions.some(({ clientMessageId }) => isGone(clientMessageId))) return merged;
  return { ...merged, submissions: submissions.filter(({ clientMessageId }) => !isGone(clientMessageId)) };
}

function applyPage({ payload, held, request }: TimelineResponseInput): TimelineResponseResult {
  const { direction, epoch, reset, hasOlder, window, mergeWindow } = payload;
  const unchanged: TimelineResponseResult = { ...held, older: "unchanged" };
  const { record } = held;
  const entries = readOwnEntries(payload);
  const span = readSpan(payload, entries);
  if (!record || record.range.epoch !== epoch) {
    if (request.isOutdated || (direction === "before" && !reset)) return unchanged;
    return replaceTimeline(held, payload, entries, span);
  }
  const { heldUpTo } = request;
  // Within an epoch a timeline only grows; older daemons can lose its end in a crash.
  const hasShrunk = heldUpTo?.epoch === epoch && window.maxSeq < heldUpTo.endSeq;
  if (hasShrunk) return replaceTimeline(held, payload, entries, span);
  if (!span) return unchanged;
  const { range } = record;
  const isTouching = touchesRange(range, span);
  if (span.endSeq > range.endSeq) {
    // Only a page that goes on from what is held tells what became of earlier entries meanwhile.
    const isAlone = !isTouching && !mergeWindow && (direction === "tail" || reset);
    if (isAlone || span.startSeq <= partsOf(range)[0]!.startSeq) return replaceTimeline(held, payload, entries, span);
    if (direction !== "after" || !isTouching) return { ...unchanged, catchUpAfter: { epoch, endSeq: range.endSeq } };
  }
  return mergeWindow || isTouching ? mergePage(held, record, entries, { ...span, hasOlder }) : unchanged;
}

/** An entry belongs to the page in which it begins: the next older page repeats none. */
function readOwnEntries({ entries, direction, projection, startCursor, endCursor }: TimelinePage): TimelineEntry[] {
  const isOwned = ({ seqStart }: { seqStart: number }) =>
    !startCursor || !endCursor || (seqStart >= startCursor.seq && seqStart <= endCursor.seq);
  const owned = direction === "before" && projection === "projected" ? entries.filter(isOwned) : entries;
  return owned.map(readPageEntry);
}

/** Which part of the timeline the page holds whole. */
function readSpan({ startCursor, endCursor }: TimelinePage, entries: TimelineEntry[]): TimelineSpan | undefined {
  const startSeq = startCursor?.seq ?? entries[0]?.runs[0]?.startSeq;
  const last = entries.at(-1);
  const endSeq = endCursor?.seq ?? (last && lastSeqOf(last));
  return startSeq === undefined || endSeq === undefined ? undefined : { startSeq, endSeq };
}

function replaceTimeline(
  { record, submissions }: HeldTimeline,
  { epoch, window, hasOlder }: TimelinePage,
  entries: TimelineEntry[],
  span: TimelineSpan | undefined,
): TimelineResponseResult {
  const range: TimelineRange = { epoch, ...(span ?? { startSeq: window.nextSeq, endSeq: window.nextSeq - 1 }) };
  const sent = new Map((record?.entries ?? []).map((entry) => [entry.sent && promptIdOf(entry), entry.sent]));
  const known = entries.map((entry) => {
    const id = promptIdOf(entry);
    const message = id && sent.get(id);
    return message ? { ...entry, sent: message } : entry;
  });
  return {
    ...recogniseSent({ range, entries: sortEntries(known, range), open: null }, submissions, known),
    older: hasOlder ? "available" : "none",
  };
}

/** Older hosts name prompts in their own way, or not at all. */
function promptIdOf({ item }: TimelineEntry): string | undefined {
  return item.type === "user_message" ? item.clientMessageId || item.messageId : undefined;
}

function mergePage(
  held: HeldTimeline,
  record: TimelineRecord,
  page: TimelineEntry[],
  span: TimelineSpan & { hasOlder: boolean },
): TimelineResponseResult {
  const range = mergeTimelineCoverage(record.range, span);
  const { open } = record;
  const isNewest = span.endSeq >= record.range.endSeq;
  const before = open ? [...record.entries, open] : record.entries;
  // What came without a number is in the newest page, at its place.
  const numbered = isNewest ? before.filter(({ runs }) => runs.length > 0) : before;
  const { entries, added, conflictSeq } = mergePageEntries(numbered, page);
  if (conflictSeq !== undefined) return forgetFrom(held, record, conflictSeq);

  const older =
    range.startSeq === record.range.startSeq
      ? "unchanged"
      : // Where the page reaches a part that was held already, that part knows whether anything lies before it.
        (partsOf(record.range).find((part) => part.startSeq === range.startSeq)?.hasOlder ?? span.hasOlder)
        ? "available"
        : "none";
  const sorted = sortEntries(entries, range);
  if (isSameList(sorted, before)) {
    return { ...held, record: dequal(range, record.range) ? record : { ...record, range }, older };
  }
  // A text goes on growing where it grew before.
  const last = sorted.at(-1);
  const isStillOpen = open && last?.runs[0] && last.runs[0].startSeq === open.runs[0]?.startSeq;
  const merged = isStillOpen
    ? { range, entries: sorted.slice(0, -1), open: last }
    : { range, entries: sorted, open: null };
  return { ...recogniseSent(merged, held.submissions, added), older };
}

/** Gives prompts from here, which the page has shown to be in the timeline, what only this device knows of them. */
function recogniseSent(
  record: TimelineRecord,
  submissions: HeldTimeline["submissions"],
  added: readonly TimelineEntry[],
): HeldTimeline {
  let rest = submissions;
  const recognised = new Map<TimelineEntry, TimelineEntry>();
  for (const entry of added) {
    const submission = matchSubmission(rest, entry);
    if (!submission) continue;
    rest = rest.filter((each) => each !== submission);
    recognised.set(entry, { ...entry, sent: submission.message });
  }
  if (recognised.size === 0) return { record, submissions };
  const entries = record.entries.map((entry) => recognised.get(entry) ?? entry);
  return { record: { ...record, entries }, submissions: rest };
}

/** What can no longer be trusted is asked for again. */
function forgetFrom(held: HeldTimeline, { range, entries }: TimelineRecord, seq: number): TimelineResponseResult {
  if (seq <= range.startSeq) return { ...held, record: undefined, older: "unchanged" };
  const endSeq = seq - 1;
  const kept = entries.filter(({ runs }) => runs[0] && runs[0].startSeq < seq);
  return {
    ...held,
    record: { range: { ...range, endSeq }, entries: kept, open: null },
    older: "unchanged",
    catchUpAfter: { epoch: range.epoch, endSeq },
  };
}
