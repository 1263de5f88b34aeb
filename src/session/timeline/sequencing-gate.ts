import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { TimelineRange } from "./timeline-range.ts";

/** An event of an agent, as it came in. */
export interface LiveTimelineEvent {
  event: AgentStreamEvent;
  /** With `epoch` the event's place in the timeline; only what stands in there has one. */
  seq?: number | undefined;
  epoch?: string | undefined;
  timestamp: Date;
}

export type TimelineGateDecision =
  /** With `cursor` as the range that is held then; with `isAnew` a new timeline begins. */
  | { type: "apply"; cursor?: TimelineRange; isAnew?: true }
  /** It is held already, or belongs to another timeline. */
  | { type: "drop" }
  /** Something before it is missing. */
  | { type: "wait" };

/** Whether it is an event's turn. What has no place in the timeline always comes through. */
export function processTimelineSequencingGate(
  { event, seq, epoch }: LiveTimelineEvent,
  held: TimelineRange | null,
  hasAuthoritativeBaseline: boolean,
): TimelineGateDecision {
  const isPlaced = event.type === "timeline" && seq !== undefined && epoch !== undefined;
  if (!isPlaced || !hasAuthoritativeBaseline) return { type: "apply" };
  if (!held) return { type: "apply", cursor: { epoch, startSeq: seq, endSeq: seq } };
  if (held.epoch !== epoch) {
    return seq === 1 ? { type: "apply", cursor: { epoch, startSeq: 1, endSeq: 1 }, isAnew: true } : { type: "drop" };
  }
  if (seq <= held.endSeq) return { type: "drop" };
  return seq === held.endSeq + 1 ? { type: "apply", cursor: { ...held, endSeq: seq } } : { type: "wait" };
}
