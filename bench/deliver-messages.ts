import { connectClient, frameOf } from "./connect-client.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const item = { type: "assistant_message", text: "One more word of a long answer. ".repeat(5), messageId: "m-1" };
const event = { type: "timeline", provider: "claude", item };
const word = frameOf({
  type: "agent_stream",
  payload: { agentId: "a-1", event, timestamp: "now", seq: 1, epoch: "e" },
});

/** The time that a client takes for a streamed word while so many requests wait for their answers. */
function timeWith(requests: number): number {
  const { client, say } = connectClient();
  for (let n = 0; n < requests; n += 1) client.ping().catch(() => {});
  const time = timeOf(() => say(word));
  void client.close();
  return time;
}

/** What it costs to hand a streamed word on to those who want it. */
export function deliverMessages(): Row[] {
  const time = timeWith(1);
  return [
    {
      name: "a streamed event: delivering it over parsing its JSON",
      figure: time / timeOf(() => JSON.parse(word)),
      bound: 3,
    },
    { name: "a streamed event: while 1000 requests wait over while 1 does", figure: timeWith(1000) / time, bound: 1.5 },
  ];
}
