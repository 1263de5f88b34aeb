import type { StreamItem } from "../src/session/timeline/stream-item.ts";
import type { TimelinePage } from "../src/session/timeline/timeline-page.ts";
import { processTimelineResponse } from "../src/session/timeline/timeline-response.ts";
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
  const first = 1000;
  const held = Array.from({ length: heldLength }, (_, index): StreamItem => {
    const { item: _item, provider, turnId } = callAt(first + index);
    const detail = { type: "shell", command: "ls" } as const;
    const callId = `${first + index}`;
    const data = { provider, callId, name: "Bash", detail, status: "completed", error: null } as const;
    const origin = { timestamp: new Date(0), timelineCursor: at(first + index), ...(turnId && { turnId }) };
    return { kind: "tool_call", id: callId, ...origin, payload: { source: "agent", data } };
  });
  const endSeq = first + heldLength - 1;
  const payload = fetched(direction, direction === "after" ? endSeq + 1 : first - pageLength);
  const merge = () =>
    processTimelineResponse({
      payload,
      currentTail: held,
      currentHead: [],
      currentCursor: { epoch, startSeq: first, endSeq },
      isInitializing: false,
      hasActiveInitDeferred: false,
      initRequestDirection: "tail",
      sendingClientMessageIds: [],
    });
  if (merge().tail.length !== heldLength + pageLength) throw new Error("The page was not merged");
  return timeOf(merge, 1);
}

/** What a fetched page costs as a conversation grows: no more than in proportion. */
export function timelinePages(): Row[] {
  return (["before", "after"] as const).map((direction) => ({
    name: `merging the page ${direction} what is held: 5000 items over 500`,
    figure: timeToMerge(direction, 5000) / timeToMerge(direction, 500),
    bound: 12,
  }));
}
