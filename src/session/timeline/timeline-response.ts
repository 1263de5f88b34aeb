import { dequal } from "dequal";
import { applyAcceptedTimelinePage, deriveCanonicalAcknowledgements, type MergedLanes } from "./accepted-page.ts";
import { replaceWithCanonicalStream } from "./canonical-replacement.ts";
import { derivePagePolicy, type PagePolicy, type PageSetting } from "./page-policy.ts";
import type { StreamItem, StreamLanes } from "./stream-item.ts";
import { findMissingSpans, mergeTimelineCoverage } from "./timeline-coverage.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineRange, TimelineSideEffect, TimelineSpan } from "./timeline-range.ts";
import { hydrateTimelineUnits, readTimelineUnits, type TimelineUnit } from "./timeline-unit.ts";

export interface TimelineResponseInput extends PageSetting {
  currentTail: StreamItem[];
  currentHead: StreamItem[];
  /** The direction of the page that the one who waits has asked for. */
  initRequestDirection: TimelinePage["direction"];
  /** Prompts from here that the daemon has not taken yet. */
  sendingClientMessageIds: readonly string[];
}

interface MergedPage extends MergedLanes {
  /** Null: of what the lanes now hold, no range is known. */
  cursor: TimelineRange | null | undefined;
  cursorChanged: boolean;
  /** Whether the daemon has entries before the range. */
  older: "available" | "none" | "unchanged";
  sideEffects: TimelineSideEffect[];
}

export interface TimelineResponseResult extends MergedPage {
  /** "discard": only the acknowledgements count. */
  commit: "apply" | "discard";
  /** What becomes of the one who waits for the timeline. */
  initResolution: "resolve" | "reject" | null;
  clearInitializing: boolean;
  error: string | null;
}

/** Merges a fetched page into what is held of an agent's timeline, live events included. */
export function processTimelineResponse(input: TimelineResponseInput): TimelineResponseResult {
  const { payload, currentTail, currentHead, currentCursor, isInitializing, hasActiveInitDeferred } = input;
  const unchanged: MergedPage = {
    tail: currentTail,
    head: currentHead,
    cursor: currentCursor,
    cursorChanged: false,
    older: "unchanged",
    sideEffects: [],
    acknowledgedClientMessageIds: [],
  };
  if (payload.error) {
    const initResolution = hasActiveInitDeferred ? "reject" : null;
    return { commit: "apply", ...unchanged, initResolution, clearInitializing: isInitializing, error: payload.error };
  }

  const { direction, reset, hasNewer } = payload;
  const policy = derivePagePolicy(input);
  const isUnfinished = direction === "after" && hasNewer;
  const isAwaited = reset || (!isUnfinished && direction === input.initRequestDirection);
  const resolves = isInitializing && hasActiveInitDeferred && isAwaited;
  return {
    commit: policy.type === "discard" ? "discard" : "apply",
    ...unchanged,
    ...applyPage(policy, input, readTimelineUnits(payload)),
    initResolution: resolves ? "resolve" : null,
    clearInitializing: (resolves || (isInitializing && !hasActiveInitDeferred)) && !isUnfinished,
    error: null,
  };
}

/** What the page changes. */
function applyPage(policy: PagePolicy, input: TimelineResponseInput, units: TimelineUnit[]): Partial<MergedPage> {
  switch (policy.type) {
    case "discard":
      return confirmPrompts(input, units);
    case "replace":
      return replaceTimeline(input, units, policy);
    case "merge":
      return mergePage(input, units);
  }
}

const catchUpAfter = (epoch: string, endSeq: number): TimelineSideEffect[] => [
  { type: "catch_up", cursor: { epoch, endSeq } },
];

function confirmPrompts(input: TimelineResponseInput, units: TimelineUnit[]): Partial<MergedPage> {
  const { currentTail: tail, currentHead: head, sendingClientMessageIds } = input;
  const confirmed = deriveCanonicalAcknowledgements(units, { tail, head });
  return { acknowledgedClientMessageIds: confirmed.filter((id) => sendingClientMessageIds.includes(id)) };
}

function replaceTimeline(
  { payload, currentTail, currentHead, sendingClientMessageIds }: TimelineResponseInput,
  units: TimelineUnit[],
  { preserveContinuity, catchUpAfter: endSeq }: Extract<PagePolicy, { type: "replace" }>,
): MergedPage {
  const { epoch, startCursor, endCursor, hasOlder } = payload;
  const lanes = replaceWithCanonicalStream({
    canonical: hydrateTimelineUnits(units, epoch),
    previousTail: currentTail,
    previousHead: currentHead,
    sendingClientMessageIds,
    preserveContinuity,
    canonicalCoverage: { epoch, endSeq: endCursor?.seq ?? null },
  });
  return {
    ...lanes,
    cursor: startCursor && endCursor ? { epoch, startSeq: startCursor.seq, endSeq: endCursor.seq } : null,
    cursorChanged: true,
    older: hasOlder ? "available" : "none",
    sideEffects: endSeq === undefined ? [] : catchUpAfter(epoch, endSeq),
  };
}

function mergePage(input: TimelineResponseInput, units: TimelineUnit[]): Partial<MergedPage> {
  const { payload, currentTail: tail, currentHead: head, currentCursor: held } = input;
  const { epoch, startCursor, endCursor, hasOlder } = payload;
  const startSeq = startCursor?.seq ?? units[0]?.seq;
  const endSeq = endCursor?.seq ?? units.at(-1)?.seqEnd;
  if (startSeq === undefined || endSeq === undefined || held?.epoch !== epoch) return {};
  const span = { startSeq, endSeq };
  const fit = judgeFit(payload, span, held);
  if (fit === "apart") return { sideEffects: catchUpAfter(epoch, held.endSeq) };
  if (fit === "useless") return {};

  const parts: (TimelineSpan & { hasOlder?: boolean })[] = [held, ...(held.retainedRanges ?? [])];
  let lanes: StreamLanes = { tail, head };
  const acknowledged = new Set<string>();
  for (const missing of findMissingSpans(parts, span)) {
    const merged = applyAcceptedTimelinePage({
      ...lanes,
      ...missing,
      units,
      epoch,
      isNewest: missing.startSeq > held.endSeq,
      joinsEarlier: parts.some((part) => part.endSeq + 1 === missing.startSeq),
      joinsLater: parts.some((part) => part.startSeq === missing.endSeq + 1),
    });
    for (const id of merged.acknowledgedClientMessageIds) acknowledged.add(id);
    lanes = { tail: merged.tail, head: merged.head };
  }

  const cursor = mergeTimelineCoverage(held, { ...span, hasOlder });
  // Where the page met another part, that one knows what lies before it. A hole between two parts is filled from the
  // main one, so it counts as older.
  const before = parts.find((part) => part.startSeq === cursor.startSeq)?.hasOlder ?? hasOlder;
  return {
    ...lanes,
    acknowledgedClientMessageIds: [...acknowledged],
    ...(!dequal(cursor, held) && { cursor, cursorChanged: true }),
    older: cursor.startSeq === held.startSeq ? "unchanged" : before ? "available" : "none",
  };
}

/** "apart": something between what is held and the page has to be fetched first. */
function judgeFit(
  { direction, mergeWindow, startCursor, endCursor }: TimelinePage,
  { startSeq, endSeq }: TimelineSpan,
  held: TimelineRange,
): "fits" | "apart" | "useless" {
  const isBounded = startCursor !== null && endCursor !== null;
  if (mergeWindow) return isBounded ? "fits" : "useless";
  if (direction === "before") return endSeq + 1 === held.startSeq ? "fits" : "useless";
  if (endSeq <= held.endSeq) return "useless";
  // Without bounds of its own, a page that overlaps does not tell whether it is complete.
  const isUnclear = startSeq <= held.endSeq && !isBounded;
  return isUnclear || startSeq > held.endSeq + 1 ? "apart" : "fits";
}
