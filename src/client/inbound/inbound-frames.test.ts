/*
 * Follows frames from the fake line through the client to its listeners, its waiting requests and
 * its log. Frames are given either raw, to vary how the data is wrapped, or as session messages.
 * Most checks look at what was heard and in which order, the others at what was dropped and
 * whether that was logged.
 */
import { expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";

const status = { type: "status", payload: { status: "restart_requested" } };
const frame = (message: object) => JSON.stringify({ type: "session", message });

test("a message reaches raw listeners, then those of its type, then events, then who waits; none disturbs another", async () => {
  const { client, line, logger } = createConnectedClient();
  const heard: string[] = [];
  client.on((event) => heard.push(`event ${event.type}`));
  client.on("pong", () => heard.push("type"));
  client.on("status", () => heard.push("type"));
  client.subscribeRawMessages(() => {
    heard.push("raw");
    throw new Error("mine");
  });
  // Awaited before the status is sent, so "answer" is in the list before the second "raw". A pong
  // makes no event, hence there is no "event pong".
  const ping = client.ping({ requestId: "r" }).then(() => heard.push("answer"));
  line.say({ type: "pong", payload: { requestId: "r", serverReceivedAt: 1, serverSentAt: 1 } });
  await ping;
  line.say(status);
  expect(heard).toEqual(["raw", "type", "answer", "raw", "type", "event status"]);
  // The raw listener throws once for each of the two messages; both errors are logged and the
  // later listeners still run.
  expect(logger.error).toHaveBeenCalledTimes(2);
});

test("text comes as text, as bytes or in a record; what is no frame is dropped, and only a broken one is logged", async () => {
  const { client, line, logger } = createConnectedClient();
  const heard = vi.fn<(heard: unknown) => void>();
  client.on("status", heard);
  // The two spaces are harmless in JSON and let `subarray(2)` be a view that starts inside its
  // buffer, so its offset has to be respected.
  const bytes = new TextEncoder().encode(`  ${frame(status)}`);
  for (const data of [frame(status), bytes, bytes.buffer, bytes.subarray(2), { data: frame(status) }]) {
    line.receive(data);
  }
  line.receive(new Blob([bytes]));
  // A Blob is read asynchronously, so the sixth message has to be waited for; the first five
  // arrive at once.
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(6));

  // The first three are not JSON and vanish silently. "[]" parses but has no type, so it is logged
  // as "unknown"; the last is logged under its envelope, "session".
  for (const data of ["no JSON", undefined, new Uint8Array([1]), "[]", frame({ type: "later" })]) line.receive(data);
  expect(heard).toHaveBeenCalledTimes(6);
  expect(logger.warn.mock.calls.map(([fields]) => fields.msgType)).toEqual(["unknown", "session"]);
});

test("an agent's call for attention is heard whichever way it comes, until the listener is removed", () => {
  const { client, line } = createConnectedClient();
  const heard = vi.fn<(heard: unknown) => void>();
  const remove = client.onAgentAttentionRequired(heard);
  const attention = { reason: "finished", timestamp: "now", shouldNotify: true };
  const push = { type: "agent_attention_required", payload: { agentId: "a", ...attention } };
  // The stream's version has a `provider` and no agent id; the listener must get the same object
  // both ways.
  const event = { type: "attention_required", provider: "claude", ...attention };
  line.say(push);
  line.say({ type: "agent_stream", payload: { agentId: "a", event, timestamp: "now" } });
  remove();
  line.say(push);
  expect(heard.mock.calls).toEqual([[{ agentId: "a", ...attention }], [{ agentId: "a", ...attention }]]);
});

test.each([
  ["wire" as const, 1],
  [undefined, 0],
])(
  "a snapshot that is only named is delivered to a client that keeps them as they come (%s)",
  (providerSnapshots, times) => {
    const { client, line } = createConnectedClient({ providerSnapshots });
    const heard = vi.fn<(heard: unknown) => void>();
    client.on("providers_snapshot_update", heard);
    // A hash without entries or a compact snapshot merely names the content. By default it is held
    // back here, not delivered empty.
    line.say({ type: "providers_snapshot_update", payload: { entries: [], snapshotHash: "h", generatedAt: "now" } });
    expect(heard).toHaveBeenCalledTimes(times);
  },
);

test("a snapshot that cannot be expanded is dropped, and the connection lives on", () => {
  const { client, line, logger } = createConnectedClient();
  // Set 3 does not exist in the empty `thinkingSets`, so expanding the snapshot fails.
  const model = { id: "m", label: "M", thinkingSet: 3 };
  const entries = [{ provider: "claude", status: "ready", models: [model] }];
  const compactSnapshot = { entries, thinkingSets: [] };
  const payload = { entries: [], snapshotHash: "h", compactSnapshot, generatedAt: "now" };
  line.say({ type: "providers_snapshot_update", payload });
  expect(logger.warn.mock.calls).toMatchObject([
    [{ msgType: "providers_snapshot_update" }, "Message validation failed"],
  ]);
  expect(client.isConnected).toBe(true);
});
