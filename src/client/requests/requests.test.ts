/*
 * Checks how a request ends: by its answer, by the several ways to fail, or by the loss of the
 * connection. The fake line answers, drops or stays silent on cue, and fake timers stand in for
 * waiting. The later tests cover what is sent, held back or dropped while there is no connection.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, createTestClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";
import { describeFailure } from "../errors.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pongTo = (requestId: string) => ({ type: "pong", payload: { requestId, serverReceivedAt: 1, serverSentAt: 2 } });
/**
 * Leaves out the focused terminal, which the client is expected to send as null.
 */
const heartbeat = { deviceType: "web", focusedAgentId: null, lastActivityAt: "now", appVisible: true } as const;

test("an answer that comes while the request is being sent is not missed", async () => {
  const { client, line } = createConnectedClient();
  // Answers from within the sending itself, so the client has to be listening before it sends.
  line.onRequest = ({ requestId }) => line.say(pongTo(requestId));
  // An empty id is still the caller's own and must not be replaced by a new one.
  await expect(client.ping({ requestId: "" })).resolves.toMatchObject({ requestId: "", serverSentAt: 2 });
});

test.each<[string, (line: FakeLine) => void, object]>([
  [
    "the daemon's error",
    (line) => line.say({ type: "rpc_error", payload: { requestId: "r", requestType: "ping", error: "No", code: "x" } }),
    { name: "DaemonRpcError", message: "No requestType=ping code=x", requestId: "r", code: "x" },
  ],
  [
    "an answer that breaks its schema",
    (line) => line.say({ type: "later_response", payload: { requestId: "r" } }),
    { name: "DaemonProtocolError", message: "Response validation failed for later_response" },
  ],
  [
    "no answer in time",
    (line) => (line.say(pongTo("another")), vi.advanceTimersByTime(5000)),
    { message: "Timeout waiting for message (5000ms)", code: "DAEMON_REQUEST_TIMEOUT" },
  ],
  ["a lost connection", (line) => line.drop("Bye"), { message: "Bye", code: "DAEMON_CONNECTION_LOST" }],
])("a request fails with %s", async (_, happen, error) => {
  const { client, line } = createConnectedClient();
  // Sent before the event happens, so each row strikes a request that is already waiting. In the
  // timeout row, a pong with another id comes first and must not settle it.
  const ping = client.ping({ requestId: "r" });
  happen(line);
  await expect(ping).rejects.toMatchObject(error);
});

test("only what the daemon cannot know of is called failed", async () => {
  const { client, line } = createConnectedClient();
  const ask = () => client.ping().catch((error: unknown) => describeFailure("No ping", error));
  const lost = ask();
  line.drop();
  // The first ping had left before the drop, so the daemon may have acted on it and the text
  // advises a check. The second was never sent, so it can be called failed.
  expect([await lost, await ask()]).toEqual([
    "The connection to the host was lost before it answered. Check before you try again.",
    "No ping: The host is not connected. Try again once it is back.",
  ]);
});

test("requests wait in order for the connection being made, and none is sent again after it was lost", async () => {
  const { client, line } = createTestClient();
  // Before `connect` there is nothing to wait for, so the request is refused at once and not
  // queued.
  await expect(client.ping()).rejects.toThrow("Transport not connected (status: idle)");
  void client.connect();
  const pings = ["a", "b"].map((requestId) => client.ping({ requestId }));
  // The connection is still being made: both pings are held until the daemon introduces itself.
  expect(line().sent()).toEqual([]);
  line().introduce();
  expect(
    line()
      .sent()
      .map(({ requestId }) => requestId),
  ).toEqual(["a", "b"]);
  line().drop();
  // The pings had been sent, so the loss rejects them. Sending them again could carry out a
  // request twice.
  await expect(Promise.allSettled(pings)).resolves.toMatchObject([{ status: "rejected" }, { status: "rejected" }]);
  await expect(client.ping()).rejects.toThrow("Transport not connected (status: disconnected)");
  // Time enough for the client to reconnect by itself. `line()` then gives the new line, on which
  // nothing may be repeated.
  vi.advanceTimersByTime(1500);
  line().introduce();
  expect(line().sent()).toEqual([]);
});

test("a message without an answer is dropped while not connected, where that is wanted", () => {
  const strict = createTestClient();
  // Without the option, even a message that expects no answer throws when it cannot be sent.
  expect(() => strict.client.sendHeartbeat(heartbeat)).toThrow("Transport not connected (status: idle)");

  const { client, line } = createConnectedClient({ suppressSendErrors: true });
  client.sendHeartbeat(heartbeat);
  expect(line.sent()).toEqual([{ type: "client_heartbeat", ...heartbeat, focusedTerminalId: null }]);
  // The option covers a missing connection only: a message that breaks its schema still throws.
  expect(() => client.sendHeartbeat({ ...heartbeat, lastActivityAt: 1 as never })).toThrow("lastActivityAt");
  line.drop();
  client.sendHeartbeat(heartbeat);
  // Still the first heartbeat alone: the invalid one was not sent, and the last was dropped
  // silently.
  expect(line.sent().length).toBe(1);
});
