import { validateWSOutboundMessage } from "../src/protocol/frames.ts";
import { AgentStreamMessageSchema } from "../src/protocol/stream-events.ts";
import type { Row } from "./row.ts";

/** The least time that a call takes, over many rounds: whatever else the machine does only adds to it. */
function timeOf(call: () => unknown): number {
  let least = Infinity;
  for (let round = 0; round < 200; round += 1) {
    const start = performance.now();
    for (let n = 0; n < 500; n += 1) call();
    least = Math.min(least, performance.now() - start);
  }
  return least;
}

const item = { type: "assistant_message", text: "One more word of a long answer. ".repeat(5), messageId: "m-1" };
const event = { type: "timeline", provider: "claude", turnId: "turn-1", item };
const payload = { subscriptionId: "s-1", agentId: "a-1", event, timestamp: "2026-01-01T00:00:00Z", seq: 1, epoch: "e" };
const message = { type: "agent_stream", payload };
const frame = { type: "session", message };
const json = JSON.stringify(frame);

/** What it costs to check a streamed word before anything reads it. */
export function validateFrames(): Row[] {
  const check = timeOf(() => validateWSOutboundMessage(frame));
  return [
    {
      name: "a streamed event: checking it over parsing its JSON",
      figure: check / timeOf(() => JSON.parse(json)),
      bound: 3,
    },
    {
      name: "a streamed event: checking it among all messages over checking it alone",
      figure: check / timeOf(() => AgentStreamMessageSchema.safeParse(message)),
      bound: 1.5,
    },
  ];
}
