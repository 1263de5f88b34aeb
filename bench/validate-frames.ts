/*
 * Times the checks that one streamed word passes through. Each figure is a ratio of two times
 * taken on the same content, so it says little about the machine and much about the schemas: the
 * whole frame's check against parsing its JSON, and the message's check among all session messages
 * against its own schema alone.
 */
import { validateWSOutboundMessage } from "../src/protocol/frames.ts";
import { SessionOutboundMessageSchema } from "../src/protocol/session-messages.ts";
import { AgentStreamMessageSchema } from "../src/protocol/stream-events.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const item = { type: "assistant_message", text: "One more word of a long answer. ".repeat(5), messageId: "m-1" };
const event = { type: "timeline", provider: "claude", turnId: "turn-1", item };
const payload = { subscriptionId: "s-1", agentId: "a-1", event, timestamp: "2026-01-01T00:00:00Z", seq: 1, epoch: "e" };
const message = { type: "agent_stream", payload };
const frame = { type: "session", message };
/**
 * The same frame as text, so that parsing and checking deal with equal content.
 */
const json = JSON.stringify(frame);

/** What it costs to check a streamed word before anything reads it. */
export function validateFrames(): Row[] {
  const amongAll = timeOf(() => SessionOutboundMessageSchema.safeParse(message));
  return [
    {
      name: "a streamed event: checking it over parsing its JSON",
      figure: timeOf(() => validateWSOutboundMessage(frame)) / timeOf(() => JSON.parse(json)),
      bound: 3,
    },
    {
      name: "a streamed event: checking it among all messages over checking it alone",
      figure: amongAll / timeOf(() => AgentStreamMessageSchema.safeParse(message)),
      bound: 1.5,
    },
  ];
}
