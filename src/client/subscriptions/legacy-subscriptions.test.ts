/*
 * Runs a connected client against a fake daemon line that announces which features the daemon has,
 * and checks what `LegacySubscriptions` sends and delivers. A test lays down an answer with
 * `line.answer`, opens observations, lets pending work run with `settled`, then speaks as the
 * daemon with `line.say`. It compares what the subscriptions heard with what `line.sent` holds.
 * The feature flags choose the path: with `selective` the daemon is asked, with an empty info
 * timelines and events are answered within the client.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { ObservedSubscription, SubscriptionSnapshot } from "./observed-subscription.ts";

// `settled` advances vitest's fake clock, so the fake timers have to be in place before a test
// calls it.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Daemons that do not own subscriptions, some of them older than others.
const selective = { workspaceMultiplicity: true, selectiveAgentTimeline: true, explicitEventSubscriptions: true };
const timelineType = "agent.timeline.set_subscription.request";
const eventsType = "session.events.set_subscription.request";
const settled = () => vi.advanceTimersByTimeAsync(0);

/**
 * Returns the live array, so a test can keep it and compare it after later messages. A message
 * that carries an id other than the subscription's own is marked, which makes a wrong address fail
 * the comparison.
 */
function listenTo(subscription: ObservedSubscription<SubscriptionSnapshot>) {
  const heard: string[] = [];
  const label = (text: string, holder: object) => {
    const isOwn = "subscriptionId" in holder && holder.subscriptionId === subscription.subscriptionId;
    heard.push(isOwn ? text : `${text} for another`);
  };
  subscription.subscribe({
    snapshot: (payload) => label("snapshot", payload),
    // The id sits in the payload when the message has one and on the message itself otherwise, the
    // same two places that `addressTo` writes to.
    update: (message) => label(message.type, "payload" in message ? message.payload : message),
    error: (error) => heard.push(error.message),
  });
  return heard;
}

/**
 * Builds one event in an agent's stream; the fields of `event` come last and so win over the
 * default provider.
 */
const stream = (agentId: string, event: object) => ({
  type: "agent_stream",
  payload: { agentId, event: { provider: "claude", ...event }, timestamp: "now" },
});
const attention = { type: "attention_required", reason: "finished", timestamp: "now", shouldNotify: true };

test("a list is asked for under an id of this client, and what is told to everyone reaches each subscription", async () => {
  const { client, line } = createConnectedClient({}, selective);
  // This one answer serves both requests below. It carries no subscription id, so the id that the
  // snapshots are checked for is added by the client.
  line.answer("fetch_workspaces_response", {
    entries: [],
    pageInfo: { nextCursor: null, prevCursor: null, hasMore: false },
  });
  const [first, second] = [client.observeWorkspaces(), client.observeWorkspaces()];
  const heard = [listenTo(first), listenTo(second)];
  await settled();
  // Two observations of the same list are not merged: each sends its own request with its own id.
  expect(line.sent().map(({ subscribe }) => subscribe)).toEqual([
    { subscriptionId: first.subscriptionId },
    { subscriptionId: second.subscriptionId },
  ]);
  expect(first.subscriptionId).toMatch(/^legacy:/);
  // The message names no subscription. `receive` makes a copy for each interest that it concerns,
  // so both lists hear it; after the release below only the second does.
  line.say({ type: "workspace_update", payload: { kind: "remove", id: "w" } });
  await first.release();
  line.say({ type: "workspace_update", payload: { kind: "remove", id: "w" } });
  expect(heard).toEqual([
    ["snapshot", "workspace_update"],
    ["snapshot", "workspace_update", "workspace_update"],
  ]);
  // Giving up a list sends nothing, because `release` has a farewell only for some types of query.
  // The count stays at the two requests.
  expect(line.sent().length).toBe(2);
});

test("there is one subscription to timelines and one to events: each request names all that is wanted", async () => {
  const { client, line } = createConnectedClient({}, selective);
  line.answer("agent.timeline.set_subscription.response", { agentIds: [] });
  // The second list overlaps the first on purpose: `b` has to appear once in the union and has to
  // survive the release of the second.
  const [first, second] = [client.observeTimeline(["b"]), client.observeTimeline(["a", "b"])];
  await settled();
  await second.release();
  await first.release();
  // The interest is registered before its request is built, and removed before the farewell is.
  // That gives `b`, then `a` and `b`, then `b` after the second leaves, and an empty list after
  // the first does.
  expect(line.sent(timelineType).map(({ agentIds }) => agentIds)).toEqual([["b"], ["a", "b"], ["b"], []]);

  line.answer("session.events.set_subscription.response", {});
  const heard = listenTo(client.observeEvents(["status.server_info", "agent_permission_request"]));
  await settled();
  // `status.server_info` is not among the events that such a daemon can be asked for, so it is
  // left out of the request. The subscription still gets it, from what the daemon tells everyone.
  expect(line.sent(eventsType)).toMatchObject([{ events: ["agent_permission_request"] }]);
  line.say({ type: "status", payload: { status: "server_info", serverId: "host" } });
  // Has the same message type but a status that was not asked for, so it must not be heard.
  line.say({ type: "status", payload: { status: "restart_requested" } });
  expect(heard).toEqual(["snapshot", "status"]);
});

test("a daemon that tells everyone everything is not asked", async () => {
  const { client, line } = createConnectedClient({}, {});
  const timeline = client.observeTimeline(["a"]);
  const heard = [listenTo(timeline), listenTo(client.observeEvents(["agent_attention_required"]))];
  const { subscriptionId } = await timeline.ready;
  // With no daemon to answer, `start` makes up the snapshot: its own id stands in both id fields,
  // and the agent ids are copied from the query.
  await expect(timeline.ready).resolves.toEqual({ requestId: subscriptionId, subscriptionId, agentIds: ["a"] });
  line.say(stream("a", { type: "turn_started" }));
  // Agent `b` is outside the timeline that is followed, so the stream event is not heard there.
  // Its attention is turned into a separate `agent_attention_required` message, which the event
  // subscription does hear.
  line.say(stream("b", attention));
  expect(heard).toEqual([
    ["snapshot", "agent_stream"],
    ["snapshot", "agent_attention_required"],
  ]);
  expect(line.sent()).toEqual([]);
});

test("files and diffs are told by the client's id, and given up by it", async () => {
  const { client, line } = createConnectedClient({}, selective);
  const version = { status: "missing", cwd: "/w", path: "a" };
  // The answer names an id of the daemon's own. `start` writes the client's id over it, otherwise
  // the snapshot would be recorded as being for another.
  line.answer("fs.file.subscribe.response", { subscriptionId: "theirs", initial: version });
  const file = client.observeFile({ cwd: "/w", path: "a" });
  const heard = listenTo(file);
  await settled();
  const { subscriptionId } = file;
  line.say({ type: "fs.file.update", payload: { subscriptionId, version } });
  line.say({ type: "fs.file.update", payload: { subscriptionId: "another", version } });
  expect(heard).toEqual(["snapshot", "fs.file.update"]);
  await file.release();
  expect(line.sent()).toMatchObject([{ subscriptionId }, { type: "fs.file.unsubscribe.request", subscriptionId }]);

  line.answer("subscribe_checkout_diff_response", { subscriptionId: "theirs", cwd: "/w", files: [], error: null });
  // A single read of a diff is sent as a subscription whose answer is renamed to the type that the
  // caller waits for. Finishing the request ends that subscription.
  await expect(client.getCheckoutDiff("/w", { mode: "uncommitted" })).resolves.toMatchObject({ files: [] });
  // Skips the two messages about the file that were checked above.
  const [asked, ended] = line.sent().slice(2);
  expect(asked).toMatchObject({ type: "subscribe_checkout_diff_request", cwd: "/w" });
  expect(ended).toEqual({ type: "unsubscribe_checkout_diff_request", subscriptionId: asked!.subscriptionId });
});

test("a terminal is given up by the last one who follows it", async () => {
  const { client, line } = createConnectedClient({}, selective);
  line.answer("subscribe_terminal_response", { terminalId: "t", slot: 0, error: null });
  const [first, second] = [client.observeTerminal("t", () => {}), client.observeTerminal("t", () => {})];
  await Promise.all([first.ready, second.ready]);
  await first.release();
  // The first release finds another query for the same terminal and stays silent. A farewell names
  // only the terminal, so sending it now would also concern the second follower.
  expect(line.sent().length).toBe(2);
  await second.release();
  expect(line.sent()[2]).toEqual({ type: "unsubscribe_terminal_request", terminalId: "t" });
});

test("a list of terminals that names only its directory answers everyone who asked for it", async () => {
  const { client, line } = createConnectedClient({}, selective);
  const lists = ["1", "2"].map((workspaceId) => client.observeTerminals({ cwd: "/w", workspaceId }));
  const heard = lists.map(listenTo);
  // Both requests have to be noted with their directory before the daemon speaks, since that note
  // is how an answer without a request id finds them.
  await settled();
  // `/other` concerns neither list. The two messages for `/w` are to leave each list with one
  // snapshot and one update, though they name no workspace.
  for (const cwd of ["/other", "/w", "/w"]) line.say({ type: "terminals_changed", payload: { cwd, terminals: [] } });
  expect(heard).toEqual([
    ["snapshot", "terminals_changed"],
    ["snapshot", "terminals_changed"],
  ]);
});

test("a browser that the hello did not announce is refused, and the connection stays", async () => {
  const announced = { hostKind: "desktop app", supportedCommands: ["click", "later"] };
  const { client, line } = createConnectedClient({ capabilities: { browser_host: announced } }, selective);
  const register = (command: "click" | "drag") =>
    client.registerBrowserHost({ hostKind: "desktop app", supportedCommands: [command] });
  // `drag` is not in the announced commands, so building the request throws inside `start`, which
  // drops the interest and passes the error on to `ready`.
  await expect(register("drag").ready).rejects.toThrow("This daemon requires browser_host registration");
  // A part of the announced commands is enough. Nothing is left to ask the daemon, so the client
  // answers this itself.
  await expect(register("click").ready).resolves.toMatchObject({ subscriptionId: expect.any(String) });
  expect([client.isConnected, line.sent()]).toEqual([true, []]);
});
