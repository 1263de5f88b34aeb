import type { AgentStreamEvent } from "../src/protocol/stream-events.ts";
import { applyStreamEvent } from "../src/session/timeline/apply-stream-event.ts";
import { buildLineDiff } from "../src/session/timeline/line-diff.ts";
import type { StreamItem, StreamLanes } from "../src/session/timeline/stream-item.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const timestamp = new Date(0);
const item = { type: "assistant_message", text: "One more word. ", messageId: "m" } as const;
const event: AgentStreamEvent = { type: "timeline", provider: "codex", turnId: "t", item };

function timeToFold(chunks: number, tailLength: number): number {
  const tail = Array.from({ length: tailLength }, (_, n): StreamItem => {
    return { kind: "thought", id: `thought-${n}`, text: "Hm", status: "ready", timestamp };
  });
  return timeOf(() => {
    let lanes: StreamLanes = { tail, head: [] };
    for (let seq = 0; seq < chunks; seq += 1) {
      lanes = applyStreamEvent({ ...lanes, event, timestamp, timelineCursor: { epoch: "e", seq } });
    }
    return lanes;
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
