/*
 * Turns items into a timeline record in which each has a run of a single number: three items from
 * 4 on get 4, 5 and 6, and the range ends at 6. Without items the range ends one before its start.
 */
import type { AgentTimelineItem } from "../../src/protocol/timeline-items.ts";
import type { TimelineEntry } from "../../src/session/timeline/timeline-entry.ts";
import type { TimelineRecord } from "../../src/session/timeline/timeline-record.ts";

/** A timeline of these items, one a number, from `startSeq` on. */
export function createTimelineRecord(items: readonly AgentTimelineItem[], startSeq = 1): TimelineRecord {
  const entries = items.map((item, index): TimelineEntry => {
    const seq = startSeq + index;
    return { item, provider: "codex", timestamp: new Date(0), runs: [{ startSeq: seq, endSeq: seq }] };
  });
  return { range: { epoch: "e", startSeq, endSeq: startSeq + items.length - 1 }, entries, open: null };
}
