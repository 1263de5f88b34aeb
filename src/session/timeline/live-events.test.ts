/*
 * Checks the ids of items whose events carry no sequence number. `tell` folds events into what is
 * held, keeps the result for the next call and gives back the ids of both lanes.
 */
import { expect, test } from "vitest";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record.ts";
import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { processAgentStreamEvents, type HeldTimeline } from "./live-events.ts";
import { deriveStreamLanes } from "./stream-lanes.ts";

const text = (messageId: string): AgentTimelineItem => ({ type: "assistant_message", text: "word ", messageId });

test("what an older host tells without numbers has a name of its own, and keeps it while it grows", () => {
  let held: HeldTimeline = { record: createTimelineRecord([]), submissions: [] };
  function tell(time: number, ...items: AgentTimelineItem[]): string[] {
    const timestamp = new Date(time);
    const events = items.map((item) => ({ event: { type: "timeline", provider: "codex", item } as const, timestamp }));
    held = processAgentStreamEvents(held, events);
    const { tail, head } = deriveStreamLanes(held.record!, []);
    return [...tail, ...head].map(({ id }) => id);
  }
  const first = tell(1, text("a"));
  expect(tell(2, text("a"))).toEqual(first);
  const failure: AgentTimelineItem = { type: "error", message: "Busy" };
  // All four share time 3, so the count of entries tells them apart: with "a" still open the names
  // end in 3_1, 3_2, 3_3 and 3_4. Together with "a" that makes 5.
  const ids = tell(3, failure, failure, text("b"), text("c"));
  expect([ids[0], new Set(ids).size]).toEqual([first[0], 5]);
});
