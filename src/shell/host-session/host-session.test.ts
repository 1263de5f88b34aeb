/*
 * Connects one runtime store to a local daemon, starts one session on it and lets all tests share
 * them. Messages go out through the same dispatch the app uses, and the tests then wait until the
 * session store shows what the daemon sent back. Each test opens an agent of its own, so their
 * timelines don't mix. The last test ends the session, so it has to stay last.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import { showOsNotification } from "@/device/os-notifications";
import { HostRuntimeStore } from "@/host-runtime/store/host-runtime-store";
import { createMessageQueue, queueComposerMessage } from "@/session/queued-messages";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import { sessionStore } from "@/session/session-store";
import { startHostSession, type HostSession } from "./host-session";

// A saved host's session against a real daemon, from the message that is sent to the words that come back.

vi.mock("@/device/key-value-store", async () => {
  // The factory runs before this file's own imports are ready, so it has to import the helper
  // itself.
  const { createMemoryStore: create } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: create() };
});
vi.mock("@/device/secret-store", () => ({ secretStore: {} }));
vi.mock("@/device/app-visibility", () => ({ getIsAppActivelyVisible: () => true }));
vi.mock("@/device/os-notifications", () => ({ showOsNotification: vi.fn(async () => true) }));
vi.mock("expo-constants", () => ({ default: {} }));

const local = prepareLocalDaemon();
const encodeImages = async () => [];
let store: HostRuntimeStore;
let serverId: string;
let session: HostSession;

/**
 * Looked up anew at each call, because a kept session object could be out of date after an update
 * of the store.
 */
const state = () => sessionStore.getState().sessions[serverId]!;
const client = () => store.getClient(serverId)!;

beforeAll(async () => {
  const secrets = createMemoryStore();
  store = new HostRuntimeStore({
    storage: createMemoryStore(),
    credentials: { get: secrets.getItem, set: secrets.setItem, delete: secrets.removeItem },
    revokePushNotifications: async () => {},
    listeners: { sendMessage: (message) => dispatchComposerAgentMessage({ ...message, encodeImages }) },
  });
  ({ serverId } = await store.probeAndUpsertDirectConnection({ endpoint: `127.0.0.1:${local.daemon.port}` }));
  // The session is started only once the host is online, so that its client is there and can send.
  await vi.waitFor(() => expect(store.getSnapshot(serverId)?.connectionStatus).toBe("online"));
  session = startHostSession({
    serverId,
    client: client(),
    runtime: store,
    voice: null,
    audioEngine: null,
    showError() {},
    listeners: {},
  });
  // A new session does not know yet whether it is visible or connected; this first update tells
  // its timelines both.
  session.update({ isVisible: true, isConnected: true });
});
afterAll(() => store.removeHost(serverId));

async function openAgent(): Promise<string> {
  const { id } = await client().createAgent({ provider: "claude", cwd: local.home });
  // Only agents that are viewed have their timeline followed. Waiting for "ready" keeps the first
  // page from arriving in the middle of a test.
  state().viewedTimelineSync!.replaceVisibleAgentIds("screen", [id]);
  await vi.waitFor(() => expect(state().viewedTimelineSync!.getAgentTimelineStatus(id)).toBe("ready"));
  return id;
}

const send = (agentId: string, text: string) =>
  dispatchComposerAgentMessage({ client: client(), serverId, agentId, text, attachments: [], encodeImages });

function promptsOf(agentId: string): string[] {
  // The tail comes before the head, which gives the prompts in the order they were sent.
  const items = [...(state().agentStreamTail.get(agentId) ?? []), ...(state().agentStreamHead.get(agentId) ?? [])];
  return items.flatMap((item) => (item.kind === "user_message" ? item.text : []));
}

test("what waits for a busy agent is sent when it has finished, one message a turn", async () => {
  const agentId = await openAgent();
  const sent = send(agentId, "/calls");
  // Checked before the send is awaited: the prompt is in the stream at once, without an answer
  // from the daemon.
  expect(promptsOf(agentId)).toEqual(["/calls"]);
  const queue = createMessageQueue(serverId);
  // Queued in the same run of code, so "/calls" cannot have finished yet and both texts have to
  // wait.
  for (const text of ["One", "Two"]) queueComposerMessage({ agentId, text, attachments: [], queue });
  await sent;
  await vi.waitFor(() => expect(promptsOf(agentId)).toEqual(["/calls", "One", "Two"]), 10_000);
  const { rows } = local.daemon.host.world.agents.get(agentId).timeline;
  // Row numbers end at the count of rows. With 12 rows in the daemon the cursor must reach 12, so
  // nothing is left to fetch.
  await vi.waitFor(() => expect(state().agentTimelineCursor.get(agentId)?.endSeq).toBe(rows.length));
  expect(state().messageSubmissions.get(agentId)).toBeUndefined();
  expect(state().initializingAgents.get(agentId)).toBe(false);
});

test("a question of an agent is held until it is answered, and tells the person who looks elsewhere", async () => {
  const agentId = await openAgent();
  // With the agent focused and the app mocked as visible, the notification checked below must not
  // appear.
  sessionStore.getState().setFocusedAgentId(serverId, agentId);
  await send(agentId, "/export");
  const pending = () => [...state().pendingPermissions.values()].filter((entry) => entry.agentId === agentId);
  await vi.waitFor(() => expect(pending()).toHaveLength(1));
  expect(showOsNotification).not.toHaveBeenCalledWith(expect.objectContaining({ title: "Agent needs permission" }));
  // A refusal is an answer too: the entry goes from the store once the daemon has taken it.
  client().respondToPermission(agentId, pending()[0]!.request.id, { behavior: "deny" });
  await vi.waitFor(() => expect(pending()).toEqual([]));
});

test("a host that goes away leaves nobody waiting, and tells what was missed when it is back", async () => {
  const agentId = await openAgent();
  const { setAgentStreamHead: _, setInitializingAgents } = sessionStore.getState();
  // Marks the agent as loading by hand, so that the disconnection below has something to clear.
  setInitializingAgents(serverId, new Map([[agentId, true]]));
  // Only the session is told of a lost connection. The client itself stays connected, which is why
  // the message below still reaches the daemon.
  session.update({ isVisible: true, isConnected: false });
  expect(state().initializingAgents.size).toBe(0);
  await client().sendAgentMessage(agentId, "Hello");
  await local.daemon.host.world.agents.whenSettled(agentId);
  // The daemon has finished the turn, yet the app shows none of it until the session is told that
  // it is connected again.
  expect(promptsOf(agentId)).toEqual([]);
  session.update({ isVisible: true, isConnected: true });
  await vi.waitFor(() => expect(promptsOf(agentId)).toEqual(["Hello"]));
  // Ending takes the timeline sync out of the store, while the session's entry itself stays and
  // can still be read.
  session.end();
  expect(state().viewedTimelineSync).toBeNull();
});
