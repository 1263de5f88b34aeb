/*
 * Plays the daemon's side of a fake line by hand and checks what subscribers hear, which requests
 * go out and whether the connection survives. The tests share their helpers: one answers a
 * subscribe request under a chosen id, one builds a push for an id, and one logs snapshots,
 * updates and errors in a single list, so that one comparison covers order as well as content.
 * Timers are faked for each test, so reconnects and timeouts come only when a test moves the
 * clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot.ts";
import { createConnectedClient, createTestClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const subscribeType = "session.events.set_subscription.request";
const releaseType = "subscription.release.request";
/**
 * Moves the clock by nothing, which still lets pending promise callbacks run. A new subscription
 * is settled like this before its request is looked up.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

function answer(line: FakeLine, subscriptionId: string) {
  // Takes the latest request, so with several subscriptions starting it answers the last one; an
  // earlier one needs its `requestId` picked by index.
  const { requestId } = line.sent(subscribeType).at(-1)!;
  line.say({ type: "session.events.set_subscription.response", payload: { requestId, subscriptionId } });
}

/**
 * The `requestId` here matches no request that a test sends; `subscriptionId` decides who hears
 * the push.
 */
const push = (subscriptionId: string, agentId = "a") => ({
  type: "agent_permission_resolved",
  payload: { requestId: "r", subscriptionId, agentId, resolution: { behavior: "allow" } },
});

function listenTo(subscription: ReturnType<ReturnType<typeof createTestClient>["client"]["observeEvents"]>) {
  const heard: string[] = [];
  subscription.subscribe({
    snapshot: ({ subscriptionId }) => heard.push(`snapshot ${subscriptionId}`),
    update: (message) => heard.push(message.type),
    error: (error) => heard.push(error.message),
  });
  return heard;
}

test("a subscription gets its snapshot, the pushes right behind it, and both again on the next connection", async () => {
  const { client, line, lines } = createConnectedClient();
  const subscription = client.observeEvents(["agent_permission_resolved"], { notifications: true });
  const heard = listenTo(subscription);
  await settled();
  expect(line.sent(subscribeType)).toMatchObject([{ events: ["agent_permission_resolved"], notifications: true }]);
  answer(line, "1");
  // There is no pause after the answer on purpose: the snapshot must be delivered while the answer
  // is being handled, or this push would arrive for an id that is not held yet. The next one names
  // "2", which nobody holds on this line, and must go unheard.
  line.say(push("1"));
  line.say(push("2"));
  await expect(subscription.ready).resolves.toMatchObject({ subscriptionId: "1" });

  line.drop();
  expect(subscription.subscriptionId).toBeUndefined();
  vi.advanceTimersByTime(1500);
  lines[1]!.introduce();
  // Id "1" ended with the first line, so this push is stale and must not show up before "snapshot
  // 2".
  lines[1]!.say(push("1"));
  answer(lines[1]!, "2");
  lines[1]!.say(push("2"));
  const resolved = "agent_permission_resolved";
  expect(heard).toEqual(["snapshot 1", resolved, "snapshot 2", resolved]);
});

test("one that is wished for while connecting is asked for once", async () => {
  const { client, line } = createTestClient();
  void client.connect();
  const heard = listenTo(client.observeEvents([]));
  await settled();
  line().introduce();
  await settled();
  // Both the wait for the connection and the restore once it is ready could start the
  // subscription; together they may send only one request.
  expect(line().sent(subscribeType).length).toBe(1);
  answer(line(), "1");
  expect(heard).toEqual(["snapshot 1"]);
});

test("a first start that is cut off fails; a restart that is cut off only waits for the next connection", async () => {
  const { client, line, lines } = createConnectedClient();
  const subscription = client.observeEvents([]);
  const heard = listenTo(subscription);
  await settled();
  line.drop("first");
  await expect(subscription.ready).rejects.toThrow("first");
  // Neither of these cuts may be heard. The failed first start did not end the subscription, so
  // each new line asks again, and the fourth line finally delivers its snapshot.
  for (const reason of ["second", "third"]) {
    await vi.advanceTimersByTimeAsync(1500);
    lines.at(-1)!.introduce();
    lines.at(-1)!.drop(reason);
  }
  await vi.advanceTimersByTimeAsync(1500);
  lines.at(-1)!.introduce();
  answer(lines.at(-1)!, "4");
  expect(heard).toEqual(["first", "snapshot 4"]);
});

test.each<[string, (line: FakeLine, requestId: string) => void, string, boolean]>([
  ["refused", (line, requestId) => line.say({ type: "rpc_error", payload: { requestId, error: "No" } }), "No", true],
  ["not answered", () => vi.advanceTimersByTime(60_000), "Timeout waiting for message (60000ms)", false],
  [
    "answered wrongly",
    (line, requestId) =>
      line.say({ type: "session.events.set_subscription.response", payload: { requestId, subscriptionId: 1 } }),
    "Response validation failed for session.events.set_subscription.response",
    false,
  ],
])("one that is %s fails, and costs the connection unless the daemon said no", async (_, happen, error, survives) => {
  const { client, line } = createConnectedClient();
  // Keeps frames coming in every 5000 ms, so that in the case that lets 60 seconds pass it is the
  // request that times out, on a line that is not silent.
  const keepAlive = setInterval(() => line.receive('{"type":"pong"}'), 5000);
  const heard = listenTo(client.observeEvents([]));
  await settled();
  // In the wrong answer `subscriptionId` is a number, which breaks the schema, yet type and
  // `requestId` can still be read, so the request fails at once instead of waiting for its
  // timeout.
  happen(line, line.sent(subscribeType)[0]!.requestId);
  await settled();
  clearInterval(keepAlive);
  expect(heard).toEqual([error]);
  expect(client.isConnected).toBe(survives);
  // A refusal leaves nothing open at the daemon. After the other two failures it may hold a
  // subscription whose id the client never learned, so the line is closed.
  expect(line.closedWith).toEqual(survives ? undefined : [1001, "Subscription request failed"]);
});

test("a record that can't be read costs neither its list nor the connection", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { client, line } = createConnectedClient();
  const subscription = client.observeAgents();
  await settled();
  // The first agent has an unreadable status and is dropped whole; the second loses only its
  // unreadable feature. That leaves one entry with an empty feature list, and two warnings.
  const agents = [
    { ...createAgentSnapshot({ id: "new" }), status: "dreaming" },
    { ...createAgentSnapshot(), features: [{ type: "slider", id: "s", label: "Care", value: 3 }] },
  ];
  const noGit = { isGit: false, currentBranch: null, remoteUrl: null, isRuvakOwnedWorktree: false, mainRepoRoot: null };
  const project = { projectKey: "p", projectName: "p", checkout: { cwd: "/w", ...noGit } };
  const { requestId } = line.sent("fetch_agents_request")[0]!;
  const entries = agents.map((agent) => ({ agent, project }));
  const pageInfo = { nextCursor: null, prevCursor: null, hasMore: false };
  line.say({ type: "fetch_agents_response", payload: { requestId, subscriptionId: "1", entries, pageInfo } });
  await expect(subscription.ready).resolves.toMatchObject({ entries: [{ agent: { id: "a", features: [] } }] });
  expect([client.isConnected, warn.mock.calls.length]).toEqual([true, 2]);
  warn.mockRestore();
});

test("a released subscription is silent at once, and its id is given back, even one that comes later", async () => {
  const { client, line } = createConnectedClient();
  const [live, starting] = [client.observeEvents([]), client.observeEvents([])];
  const heard = [listenTo(live), listenTo(starting)];
  await settled();
  const requestIds = line.sent(subscribeType).map(({ requestId }) => requestId);
  const say = (index: number) => {
    const payload = { requestId: requestIds[index], subscriptionId: `${index}` };
    line.say({ type: "session.events.set_subscription.response", payload });
  };
  say(0);
  // Set only after the first answer, so the requests it confirms are the releases.
  line.onRequest = ({ requestId, subscriptionId }) =>
    line.say({ type: "subscription.release.response", payload: { requestId, subscriptionId } });
  // Releasing `live` twice must send one request. `starting` has no id to give back yet, so its
  // release request can follow only when `say(1)` brings the id.
  const released = [live.release(), live.release(), starting.release()];
  await expect(starting.ready).rejects.toThrow("Subscription released");
  line.say(push("0"));
  say(1);
  await settled();
  expect(line.sent(releaseType).map(({ subscriptionId }) => subscriptionId)).toEqual(["0", "1"]);
  await Promise.all(released);
  expect(heard).toEqual([["snapshot 0"], []]);
});

test("a release that the daemon does not confirm costs the connection; without one it needs no word", async () => {
  const { client, line } = createConnectedClient();
  const [first, second] = [client.observeEvents([]), client.observeEvents([])];
  await settled();
  // This answers the second subscription, whose request is the latest; the first is answered by
  // index below.
  answer(line, "2");
  const requestId = line.sent(subscribeType)[0]!.requestId;
  line.say({ type: "session.events.set_subscription.response", payload: { requestId, subscriptionId: "1" } });
  const released = first.release();
  await settled();
  // Unlike a refused subscribe, a refused release costs the connection, because the daemon may go
  // on sending for that id.
  line.say({ type: "rpc_error", payload: { requestId: line.sent(releaseType)[0]!.requestId, error: "No" } });
  await expect(released).rejects.toThrow("No");
  expect(line.closedWith).toEqual([1001, "Subscription release failed"]);
  // Its id went with the connection, so this resolves without another request and the count stays
  // at 1.
  await second.release();
  expect(line.sent(releaseType).length).toBe(1);
});

test("an abort signal releases, before the start as well as after", async () => {
  const { client, line } = createConnectedClient();
  const late = client.observeEvents([], { signal: AbortSignal.abort(new Error("Never mind")) });
  await expect(late.ready).rejects.toThrow("Never mind");
  const controller = new AbortController();
  client.observeEvents([], { signal: controller.signal });
  await settled();
  answer(line, "1");
  controller.abort();
  await settled();
  // The one subscribe request belongs to the second subscription: the one aborted beforehand never
  // asked.
  expect([line.sent(subscribeType).length, line.sent(releaseType).length]).toEqual([1, 1]);
});
