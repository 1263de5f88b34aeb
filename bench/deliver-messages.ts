import { Listeners } from "../src/base/listeners.ts";
import { DaemonClient } from "../src/client/daemon-client.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const frame = (message: object) => JSON.stringify({ type: "session", message });
const welcome = frame({ type: "status", payload: { status: "server_info", serverId: "host" } });
const item = { type: "assistant_message", text: "One more word of a long answer. ".repeat(5), messageId: "m-1" };
const event = { type: "timeline", provider: "claude", item };
const word = frame({ type: "agent_stream", payload: { agentId: "a-1", event, timestamp: "now", seq: 1, epoch: "e" } });

const never = () => () => {};

/** The time that a client takes for a streamed word while so many requests wait for their answers. */
function timeWith(requests: number): number {
  const messages = new Listeners<unknown>();
  const transport = {
    send() {},
    close() {},
    onOpen: never,
    onClose: never,
    onError: never,
    onMessage: (callback: (data: unknown) => void) => messages.add(callback),
  };
  const client = new DaemonClient({ url: "ws://host", clientId: "bench", transportFactory: () => transport });
  void client.connect();
  messages.call(welcome);
  for (let n = 0; n < requests; n += 1) client.ping().catch(() => {});
  const time = timeOf(() => messages.call(word));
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
