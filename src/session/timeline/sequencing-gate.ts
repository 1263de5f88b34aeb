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

/**
 * "drop": it is held already. "wait": something before it is missing, or it is not known yet to which timeline it
 * belongs.
 */
export type TimelineGateDecision = "apply" | "drop" | "wait";

export function isPlacedEvent(live: LiveTimelineEvent): live is LiveTimelineEvent & { seq: number; epoch: string } {
  return live.event.type === "timeline" && live.seq !== undefined && live.epoch !== undefined;
}

/** Whether it is an event's turn. What has no place in the timeline always comes through. */
export function processTimelineSequencingGate(
  live: LiveTimelineEvent,
  held: TimelineRange | undefined,
): TimelineGateDecision {
  if (!isPlacedEvent(live)) return "apply";
  if (held?.epoch !== live.epoch) return "wait";
  if (live.seq <= held.endSeq) return "drop";
  return live.seq === held.endSeq + 1 ? "apply" : "wait";
}
