import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { TimelineRange, TimelineSideEffect } from "./timeline-range.ts";

/** An event of an agent, as it came in. */
export interface LiveTimelineEvent {
  event: AgentStreamEvent;
  /** With `epoch` the event's place in the timeline; only what stands in there has one. */
  seq?: number | undefined;
  epoch?: string | undefined;
  timestamp: Date;
}

export interface TimelineGateDecision {
  shouldApplyStreamEvent: boolean;
  /** Null: the held range stays as it is. */
  nextTimelineCursor: TimelineRange | null;
  /** The event begins a new timeline. */
  resetLiveTimeline: boolean;
  sideEffects: TimelineSideEffect[];
}

const apply: TimelineGateDecision = {
  shouldApplyStreamEvent: true,
  nextTimelineCursor: null,
  resetLiveTimeline: false,
  sideEffects: [],
};
const drop: TimelineGateDecision = { ...apply, shouldApplyStreamEvent: false };

/** Lets an event through when it is the next one, or has no place in the timeline; every other one would repeat or skip something. */
export function processTimelineSequencingGate(
  { event, seq, epoch }: LiveTimelineEvent,
  held: TimelineRange | null,
  hasAuthoritativeBaseline: boolean,
): TimelineGateDecision {
  if (event.type !== "timeline" || seq === undefined || epoch === undefined || !hasAuthoritativeBaseline) return apply;
  if (!held) return { ...apply, nextTimelineCursor: { epoch, startSeq: seq, endSeq: seq } };
  if (held.epoch !== epoch) {
    if (seq !== 1) return drop;
    return { ...apply, resetLiveTimeline: true, nextTimelineCursor: { epoch, startSeq: 1, endSeq: 1 } };
  }
  if (seq <= held.endSeq) return drop;
  if (seq === held.endSeq + 1) return { ...apply, nextTimelineCursor: { ...held, endSeq: seq } };
  return { ...drop, sideEffects: [{ type: "catch_up", cursor: { epoch, endSeq: held.endSeq } }] };
}
