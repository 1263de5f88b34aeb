/*
 * Weighs how the cost of taking in a fetched page grows with the timeline already held. For each
 * direction it makes a record of finished tool calls and a page of forty more that adjoins it,
 * then times the merge together with deriving the stream's tail. The figure is the time with 5000
 * items held over that with 500, so the speed of the machine largely cancels out.
 */
import { deriveStreamTail } from "../src/session/timeline/stream-lanes.ts";
import type { TimelinePage } from "../src/session/timeline/timeline-page.ts";
import { processTimelineResponse } from "../src/session/timeline/timeline-response.ts";
import { createTimelineRecord } from "../tests/fakes/timeline-record.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const epoch = "e";
const pageLength = 40;
const at = (seq: number) => ({ epoch, seq });

function callAt(seq: number): TimelinePage["entries"][number] {
  const detail = { type: "shell", command: "ls" } as const;
  return {
    provider: "codex",
    item: { type: "tool_call", callId: `${seq}`, name: "Bash", detail, status: "completed", error: null },
    turnId: "t",
    timestamp: "2026-01-01T00:00:00Z",
    seqStart: seq,
    seqEnd: seq,
    sourceSeqRanges: [],
    collapsed: [],
  };
}

function fetched(direction: "before" | "after", startSeq: number): TimelinePage {
  const endSeq = startSeq + pageLength - 1;
  return {
    requestId: "r",
    agentId: "a",
    agent: null,
    projection: "projected",
    direction,
    epoch,
    reset: false,
    staleCursor: false,
    gap: false,
    window: { minSeq: 1, maxSeq: endSeq, nextSeq: endSeq + 1 },
    hasOlder: true,
    hasNewer: false,
    startCursor: at(startSeq),
    endCursor: at(endSeq),
    entries: Array.from({ length: pageLength }, (_, index) => callAt(startSeq + index)),
    error: null,
  };
}

function timeToMerge(direction: "before" | "after", heldLength: number): number {
  // Starting at 1000 leaves sequence numbers free below the held items for an earlier page.
  const first = 1000;
  const items = Array.from({ length: heldLength }, (_, index) => callAt(first + index).item);
  const record = createTimelineRecord(items, first);
  // The page touches the held items without overlapping them: with 500 held, "after" brings 1500
  // to 1539 and "before" brings 960 to 999.
  const payload = fetched(direction, direction === "after" ? first + heldLength : first - pageLength);
  const merge = () => {
    const merged = processTimelineResponse({
      payload,
      held: { record, submissions: [] },
      request: { acceptedClientMessageIds: [] },
    });
    return merged.record && deriveStreamTail(merged.record);
  };
  // Checked once before the clock runs, since a page that is turned down would be timed as a cheap
  // merge. With 500 held, 540 must come out.
  if (merge()?.length !== heldLength + pageLength) throw new Error("The page was not merged");
  return timeOf(merge, 1);
}

/** What a fetched page costs as a conversation grows: no more than in proportion. */
export function timelinePages(): Row[] {
  // A cost in exact proportion gives 10 here, and the bound leaves a fifth above that.
  return (["before", "after"] as const).map((direction) => ({
    name: `merging the page ${direction} what is held: 5000 items over 500`,
    figure: timeToMerge(direction, 5000) / timeToMerge(direction, 500),
    bound: 12,
  }));
}
