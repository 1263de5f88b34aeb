import type { AgentStreamEvent } from "../src/protocol/stream-events.ts";
import { buildLineDiff } from "../src/rich-text/diff/line-diff.ts";
import { processAgentStreamEvents, type HeldTimeline } from "../src/session/timeline/live-events.ts";
import { deriveStreamLanes } from "../src/session/timeline/stream-lanes.ts";
import { createTimelineRecord } from "../tests/fakes/timeline-record.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const item = { type: "assistant_message", text: "One more word. ", messageId: "m" } as const;
const event: AgentStreamEvent = { type: "timeline", provider: "codex", turnId: "t", item };
const thought = { type: "reasoning", text: "Hm" } as const;

/** Each word by itself, as when they come further apart than the screen draws. */
function timeToFold(words: number, entries: number): number {
  const record = createTimelineRecord(Array.from({ length: entries }, () => thought));
  return timeOf(() => {
    let held: HeldTimeline = { record, submissions: [] };
    for (let seq = entries + 1; seq <= entries + words; seq += 1) {
      held = processAgentStreamEvents(held, [{ event, seq, epoch: "e", timestamp: new Date(seq) }]);
      if (held.record) deriveStreamLanes(held.record, []);
    }
    return held;
  }, 1);
}

/** Nothing in common, and far more than what is compared line by line. */
function timeToCompare(lineCount: number): number {
  const lines = (word: string) => Array.from({ length: lineCount }, (_, n) => `${word} ${n}`).join("\n");
  const [before, after] = [lines("old"), lines("new")];
  return timeOf(() => buildLineDiff(before, after), 1);
}

/** What a streamed word costs as an answer and a conversation grow. */
export function streamReducer(): Row[] {
  timeToFold(1000, 50); // The first one also pays for the compiler.
  return [
    {
      name: "folding streamed words: 2000 over 1000",
      figure: timeToFold(2000, 50) / timeToFold(1000, 50),
      bound: 2.5,
    },
    {
      name: "folding 1000 streamed words: after 5000 items over after 50",
      figure: timeToFold(1000, 5000) / timeToFold(1000, 50),
      bound: 3,
    },
    {
      name: "comparing two long texts: 10,000 lines over 5000",
      figure: timeToCompare(10_000) / timeToCompare(5000),
      bound: 3,
    },
  ];
}
