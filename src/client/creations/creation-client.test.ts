/*
 * Drives the client over fake lines and a fake clock, playing the daemon by hand: a test reads
 * what was sent on a line, answers it, or drops the line. It checks that one key leads to one
 * creation through repeated calls, lost connections, aborts and closing. Most tests depend on the
 * order of these steps, since a creation is recovered only on a connection that follows the loss.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot.ts";
import { createConnectedClient, createTestClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";
import type { CreationSnapshot } from "../../protocol/creation-records.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const features = { ownedSubscriptions: true, creationLifecycle: true };
const place = { provider: "claude", cwd: "/w" };
const agent = createAgentSnapshot();
const createType = "agent.create.request";
const recoverType = "creation.subscribe.request";
/**
 * Moves the clock by nothing, but lets due timers and waiting promises run, so that what the
 * client sends in response can be seen.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

const snapshot = (revision: number, creation: Partial<CreationSnapshot> = {}) => ({
  kind: "agent",
  idempotencyKey: "k",
  revision,
  phase: "accepted",
  workspaceId: null,
  agentId: null,
  error: null,
  ...creation,
});
const update = (...creation: Parameters<typeof snapshot>) => ({
  type: "agent.create.update",
  payload: snapshot(...creation),
});

function answerLast(line: FakeLine, type: string, payload: object) {
  // The answer must carry the id of the newest request of this type. A payload with its own
  // `error` replaces the null, as it is spread last.
  const { requestId } = line.sent(type).at(-1)!;
  line.say({ type: type.replace("request", "response"), payload: { requestId, error: null, ...payload } });
}

test("one key makes one agent, and all who use it hear of it", async () => {
  const { client, line } = createConnectedClient({}, features);
  const heard: string[] = [];
  const create = (name: string, options: object) =>
    client.createAgent({ idempotencyKey: "k", onEvent: (news) => heard.push(`${name} ${news.revision}`), ...options });
  const first = create("first", { ...place, env: { a: "1", b: "2" }, requestId: "1" });
  // Only the first 2 is told: 1 is older than what is known, and the second 2 is no news.
  for (const revision of [2, 1, 2]) line.say(update(revision));
  // Joins the first call, because key order, the request id, undefined fields and the listener
  // don't count in the comparison. It hears revision 2 at once from the stored snapshot.
  const second = create("second", { requestId: "2", env: { b: "2", a: "1" }, ...place, title: undefined });
  // Another folder under the same key is a conflict. It is refused before its listener is added,
  // so "other" is missing from what was heard.
  await expect(create("other", { ...place, cwd: "/other" })).rejects.toThrow("agent_request_key_conflict");
  line.say(update(3));
  expect(heard).toEqual(["first 2", "second 2", "first 3", "second 3"]);

  answerLast(line, createType, { agent });
  await expect(Promise.all([first, second])).resolves.toEqual([agent, agent]);
  expect(line.sent()).toMatchObject([{ type: createType, requestId: "1", idempotencyKey: "k", subscribe: true }]);
  // The answer has ended the first creation and freed its key, so this call sends a second
  // request. Nothing answers that one; the empty catch covers a later rejection.
  client.createAgent({ ...place, idempotencyKey: "k" }).catch(() => {});
  expect(line.sent(createType).length).toBe(2);
});

async function createAndLoseTheLine() {
  const made = createConnectedClient({}, features);
  const { client, lines, line } = made;
  const created = client.createAgent({ ...place, idempotencyKey: "k" });
  // The line is still up when the helper returns. Each call drops the newest one, gives the client
  // time to open another, and introduces the daemon there.
  const reconnect = async () => {
    lines.at(-1)!.drop();
    await vi.advanceTimersByTimeAsync(1500);
    lines.at(-1)!.introduce(features);
    await settled();
    return lines.at(-1)!;
  };
  // This doesn't settle the creation, since without a recovery only the answer to the request
  // does. It leaves 4 as the known revision.
  line.say(update(4, { phase: "completed", agent }));
  return { ...made, created, reconnect };
}

test("a creation that is cut off learns on a later connection what became of it", async () => {
  const { created, reconnect } = await createAndLoseTheLine();
  const second = await reconnect(); // Lost again before it says anything.
  expect(second.sent()).toMatchObject([{ type: recoverType, kind: "agent", idempotencyKey: "k" }]);

  const third = await reconnect();
  // A null snapshot means that the daemon knows nothing of the creation, so the request goes out
  // again on this same line, and the known revision 4 is dropped.
  answerLast(third, recoverType, { subscriptionId: "s", snapshot: null });
  await settled();
  expect(third.sent(createType)).toMatchObject([{ idempotencyKey: "k" }]);

  // The daemon, which was started anew, has counted from the beginning.
  const fourth = await reconnect();
  // Revision 2 counts only because 4 was forgotten on the third line; otherwise it would be
  // ignored as old and the promise would stay open.
  answerLast(fourth, recoverType, { subscriptionId: "s", snapshot: snapshot(2, { phase: "completed", agent }) });
  await expect(created).resolves.toEqual(agent);
  await settled();
  expect(fourth.sent().map(({ type }) => type)).toEqual([recoverType, "subscription.release.request"]);
});

// Revision 5 has to be above the 4 that is already known. The second case has no snapshot: the
// question itself is refused, which is not a lost connection and so ends the creation.
test.each<[string, (line: FakeLine) => unknown, string]>([
  [
    "failed",
    (line) =>
      answerLast(line, recoverType, {
        subscriptionId: "s",
        snapshot: snapshot(5, { phase: "failed", error: "No room" }),
      }),
    "No room",
  ],
  ["cannot be asked for", (line) => answerLast(line, recoverType, { snapshot: null, error: "Gone" }), "Gone"],
])("a creation that %s fails", async (_, happen, error) => {
  const { created, reconnect } = await createAndLoseTheLine();
  // The rejection is awaited from the start, as it may come while the answer is still being given.
  await Promise.all([expect(created).rejects.toThrow(error), reconnect().then(happen)]);
});

test("what a daemon can do is known only once it has answered", async () => {
  const { client, line } = createTestClient();
  void client.connect();
  // Called before the daemon has introduced itself, so the choice between the new and the old kind
  // of request has to wait.
  client.createAgent({ ...place, idempotencyKey: "k" }).catch(() => {});
  await settled();
  line().introduce(features);
  await settled();
  expect(line().sent()).toMatchObject([{ type: createType, idempotencyKey: "k" }]);
});

test("one that is given up is not asked for again", async () => {
  const { client, line, lines } = createConnectedClient({}, features);
  const person = new AbortController();
  const created = client.createAgent({ ...place, idempotencyKey: "k", signal: person.signal });
  line.drop();
  person.abort(new Error("Never mind"));
  await expect(created).rejects.toThrow("Never mind");
  await vi.advanceTimersByTimeAsync(1500);
  lines.at(-1)!.introduce(features);
  await settled();
  // The abort took the creation off the list, so the new connection finds nothing to recover.
  expect(lines.at(-1)!.sent()).toEqual([]);
});

test("one that is given up before the host has heard of it is not asked for at all", async () => {
  const { client, line } = createTestClient();
  void client.connect();
  const person = new AbortController();
  const waiting = client.createAgent({ ...place, signal: person.signal });
  person.abort(new Error("Never mind"));
  await expect(waiting).rejects.toThrow("Never mind");
  line().introduce(features);
  await settled();
  // Now the line is ready, but the signal is already aborted: the creation is removed before its
  // request would be sent.
  await expect(client.createAgent({ ...place, signal: person.signal })).rejects.toThrow("Never mind");
  expect(line().sent()).toEqual([]);
});

test("one that waits for a connection ends with the client", async () => {
  const { client, created, line } = await createAndLoseTheLine();
  line.drop();
  // Lets the lost request fail first. The creation outlives that failure, so it is closing the
  // client that rejects it.
  await settled();
  void client.close();
  await expect(created).rejects.toThrow("Daemon client closed");
});
