/*
 * Runs the whole host runtime against a local daemon, with only the device faked: storage,
 * visibility, notifications and activity. One store and one connected host are set up before the
 * first test and shared by all of them, so session state and recorded notifications carry over
 * from test to test. Tests act through the client or the composer functions, or directly on the
 * daemon's world, and then wait until the session store or the query cache shows the result. The
 * last test removes the host, so it has to stay last.
 */
import { openDatabaseAsync } from "expo-sqlite";
import { beforeAll, expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import { queryClient } from "@/base/query-client";
import { shareConnection } from "@/device/database";
import { showOsNotification } from "@/device/os-notifications";
import { createHostRuntimeStore, type HostRuntimeStore } from "../store/host-runtime-store";
import { createSqliteReplicaRowStore } from "@/replica/cache/row-store";
import { checkoutStatusQueryKey } from "@/replica/server-data/query-keys";
import {
  createMessageQueue,
  queueComposerMessage,
  sendQueuedComposerMessageNow,
  type MessageQueue,
} from "@/session/queued-messages";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import type { SessionState } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";

// A saved host's session against a real daemon, from the message that is sent to the words that come back.

vi.mock("@/device/user-activity", () => ({ watchUserActivity: () => ({ getLast: () => new Date(), stop() {} }) }));
// The factory is hoisted above the imports and can't use the `createMemoryStore` imported at the
// top, hence its own import.
vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore: create } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: create() };
});
vi.mock("@/device/secret-store", () => ({ secretStore: {} }));
// The app counts as visible throughout, so whether a notification is due depends on which agent
// has the focus.
vi.mock("@/device/app-visibility", () => ({ getIsAppActivelyVisible: () => true }));
vi.mock("@/device/os-notifications", () => ({ showOsNotification: vi.fn<() => Promise<boolean>>(async () => true) }));
vi.mock("expo-constants", () => ({ default: {} }));

const local = prepareLocalDaemon();
const encodeImages = async () => [];
let store: HostRuntimeStore;
let serverId: string;

/**
 * These are functions because `serverId` is known only after `beforeAll`, and because the store
 * replaces its state when it changes. A value that was kept would go stale.
 */
const state = () => sessionStore.getState().sessions.get(serverId)!;
const client = () => store.getClient(serverId)!;
const askers = () => Array.from(state().pendingPermissions.values(), ({ agentId }) => agentId);

beforeAll(async () => {
  const secrets = createMemoryStore();
  store = createHostRuntimeStore({
    storage: createMemoryStore(),
    credentials: { get: secrets.getItem, set: secrets.setItem, delete: secrets.removeItem },
    replicaRowStore: createSqliteReplicaRowStore(shareConnection(await openDatabaseAsync("replica")), 1),
    revokePushNotifications: async () => {},
  });
  ({ serverId } = (await store.probeAndUpsertDirectConnection({ endpoint: `127.0.0.1:${local.daemon.port}` }))!);
  // The host is known before its session has begun. The session sets `viewedTimelineSync` in its
  // constructor, and `openAgent` relies on it.
  await vi.waitUntil(() => state().viewedTimelineSync);
});

/**
 * Creates an agent and shows it. Waiting for "ready" keeps the first page from getting mixed up
 * with what a test does next.
 */
async function openAgent(): Promise<string> {
  const { id } = await client().createAgent({ provider: "claude", cwd: local.home });
  state().viewedTimelineSync!.replaceVisibleAgentIds("screen", [id]);
  await vi.waitFor(() => expect(state().viewedTimelineSync!.getAgentTimelineStatus(id)).toBe("ready"));
  return id;
}

const send = (agentId: string, text: string) =>
  dispatchComposerAgentMessage({
    client: client(),
    serverId,
    agentId,
    text,
    attachments: [],
    encodeImages,
    takeBack() {},
  });

/**
 * Reads the tail before the head, so that the prompts come in the order of the timeline. Items of
 * other kinds become empty arrays, which `flatMap` drops.
 */
function promptsOf(agentId: string): string[] {
  const items = [...(state().agentStreamTail.get(agentId) ?? []), ...(state().agentStreamHead.get(agentId) ?? [])];
  return items.flatMap((item) => (item.kind === "user_message" ? item.text : []));
}

test("what waits for a busy agent is sent when it has finished, one message a turn", async () => {
  const agentId = await openAgent();
  const sent = send(agentId, "/calls");
  // Checked before anything is awaited: the prompt is in the timeline at once, without the host's
  // answer.
  expect(promptsOf(agentId)).toEqual(["/calls"]);
  const queue = createMessageQueue(serverId);
  // Both are queued while the first prompt is still under way, so they have to wait for its turn
  // to end.
  for (const text of ["One", "Two"]) queueComposerMessage({ agentId, text, attachments: [], queue });
  await sent;
  await vi.waitFor(() => expect(promptsOf(agentId)).toEqual(["/calls", "One", "Two"]));
  await vi.waitFor(() => expect(state().messageSubmissions.get(agentId)).toBeUndefined());
  const { timeline } = local.daemon.host.world.agents.get(agentId);
  // The cursor has to reach the last entry the daemon holds. Seeing the prompts alone would not
  // show that the replies after them have arrived.
  await vi.waitFor(() => expect(state().agentTimelineCursor.get(agentId)?.endSeq).toBe(timeline.maxSeq));
  expect(state().initializingAgents.get(agentId)).toBe(false);
});

test("a waiting message that two tabs send reaches its agent once", async () => {
  const agentId = await openAgent();
  // Each tab has a queue of its own, so the second still holds the message after the first has
  // sent it.
  const openTab = (): MessageQueue => {
    let queues: SessionState["queuedMessages"] = new Map([
      [agentId, [{ id: "waiting", text: "Once", attachments: [] }]],
    ]);
    // `write` takes a function from the old queues to the new ones, and `read` gives an empty list
    // for an agent without any.
    return { read: (id) => queues.get(id) ?? [], write: (change) => void (queues = change(queues)) };
  };
  const sendFrom = (queue: MessageQueue) =>
    sendQueuedComposerMessageNow({
      agentId,
      messageId: "waiting",
      queue,
      submitMessage: (content) =>
        dispatchComposerAgentMessage({ ...content, client: client(), serverId, agentId, encodeImages }),
    });
  const tabs = [openTab(), openTab()];
  // One tab after the other, so the second sends a message that the host has already taken. It too
  // is told "submitted".
  for (const tab of tabs) {
    expect(await sendFrom(tab)).toEqual({ status: "submitted" });
    await vi.waitFor(() => expect(state().messageSubmissions.get(agentId)).toBeUndefined());
  }
  const { entries } = local.daemon.host.world.agents.get(agentId).timeline;
  // Counted in the daemon's own timeline, since the app could hide a duplicate. Both sends carry
  // the id "waiting".
  expect(entries.filter(({ item }) => item.type === "user_message")).toHaveLength(1);
});

test("a question of an agent is held until it is answered, and tells whoever looks elsewhere", async () => {
  const [watched, other] = [await openAgent(), await openAgent()];
  sessionStore.getState().setFocusedAgentId(serverId, watched);
  await Promise.all([watched, other].map((agentId) => send(agentId, "/export")));
  // Sorted on both sides, because either agent may ask first.
  await vi.waitFor(() => expect(askers().toSorted()).toEqual([watched, other].toSorted()));
  await vi.waitFor(() => expect(showOsNotification).toHaveBeenCalled());
  const notified = vi.mocked(showOsNotification).mock.calls.map(([{ data }]) => [data?.["agentId"], data?.["reason"]]);
  // Only the agent without the focus leads to a notification. The filter is needed because the
  // mock also keeps calls with other reasons, including those of earlier tests.
  expect(notified.filter(([, reason]) => reason === "permission")).toEqual([[other, "permission"]]);
  for (const { agentId, request } of state().pendingPermissions.values())
    client().respondToPermission(agentId, request.id, { behavior: "deny" });
  // Answering doesn't touch the store here. The entries go when the host reports each request as
  // resolved.
  await vi.waitFor(() => expect(askers()).toEqual([]));
});

test("what happens in a checkout is known without asking", async () => {
  await vi.waitFor(() => {
    // Repeated at each attempt, so that a change announced before the app listens is not the only
    // one.
    local.daemon.host.world.checkouts.changes.call(local.home);
    // `getQueryData` only reads the cache and never fetches, so the status must have been pushed
    // by the host.
    const status = queryClient.getQueryData(checkoutStatusQueryKey(serverId, local.home));
    expect(status).toMatchObject({ isGit: false });
  });
});

test("a host that goes away leaves nobody waiting, and tells what was missed when it is back", async () => {
  const agentId = await openAgent();
  // Stands for a page that is still awaited when the connection breaks.
  sessionStore.getState().setInitializingAgents(serverId, new Map([[agentId, true]]));
  // Set before the sessions are dropped, so that a quick reconnection can't deliver what the test
  // wants to be missed.
  local.daemon.host.faults = { stalled: true };
  local.daemon.sessions.drop();
  await vi.waitFor(() => expect(state().initializingAgents.size).toBe(0));
  const { agents } = local.daemon.host.world;
  // Prompts the agent inside the daemon, past the client, while the app is cut off.
  await agents.get(agentId).prompt({ text: "Hello", messageId: "hello" });
  await agents.whenSettled(agentId);
  expect(promptsOf(agentId)).toEqual([]);
  local.daemon.host.faults = {};
  // Starts a probe right away instead of waiting for the next one that is due.
  void store.runProbeCycleNow();
  await vi.waitFor(() => expect(promptsOf(agentId)).toEqual(["Hello"]));
});

test("a host that is removed ends quietly", async () => {
  const warn = vi.spyOn(console, "warn");
  // With an agent on screen there is a followed timeline that has to be ended, too.
  await openAgent();
  await store.removeHost(serverId);
  // Lets one round of the event loop pass, so that a rejection left over from ending the session
  // could still be logged before the check.
  await new Promise(setImmediate);
  expect(warn).not.toHaveBeenCalled();
});
