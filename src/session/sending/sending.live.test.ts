/*
 * Runs sending, stopping and resuming against a local daemon whose `faults` hooks cut the line,
 * restart the host or hold back an answer at a chosen moment. A test sets the faults, acts through
 * a client that `follow` has put in the session, and then checks what the agent was told or how
 * often it was stopped. The hooks that cut the line or restart the host call `mend` before they do
 * so, which lets the next attempt through. Session and agent are made anew before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { Faults } from "../../../daemon/faults.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { createDeferred } from "../../base/deferred.ts";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError, RequestNotSentError } from "../../client/errors.ts";
import { normalizeAgentSnapshot } from "../agent-snapshot.ts";
import { sessionStore } from "../session-store.ts";
import { cancelComposerAgent } from "./cancel-composer-agent.ts";
import { keepMessage, readKeptMessages } from "./kept-messages.ts";
import { repeatStop } from "./repeat-stop.ts";
import { resumeSentMessages } from "./resume-messages.ts";
import { dispatchComposerAgentMessage } from "./send-message.ts";
import type { TakeBack } from "./settle-message.ts";

// What becomes of a message when something goes wrong on its way to a real daemon.

vi.mock("@/device/key-value-store", async () => {
  // Imported inside the factory, because vitest moves `vi.mock` above the imports of the file.
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store.ts");
  return { keyValueStore: createMemoryStore() };
});

const local = prepareLocalDaemon();
const serverId = "host";
const encodeImages = async () => undefined;
const { initializeSession, updateSessionClient, bumpHistorySyncGeneration, clearSession } = sessionStore.getState();
let agentId: string;

beforeEach(async () => {
  initializeSession(serverId, null);
  ({ id: agentId } = await (await local.connect()).createAgent({ provider: "claude", cwd: local.home }));
  return () => clearSession(serverId);
});

/**
 * Makes the client the one that the session holds, so that code which looks the host up by
 * `serverId` finds it after a reconnect. Each time it connects, the history generation goes up.
 */
function follow(client: DaemonClient): DaemonClient {
  updateSessionClient(serverId, client, 1);
  client.subscribeConnectionStatus(({ status }) => {
    if (status === "connected") bumpHistorySyncGeneration(serverId);
  });
  return client;
}

/**
 * `takeBack` does nothing here, so a failed message shows only in the rejected promise.
 */
const send = (client: DaemonClient) =>
  dispatchComposerAgentMessage({
    client,
    serverId,
    agentId,
    text: "Hello",
    attachments: [],
    encodeImages,
    takeBack() {},
  });

/**
 * Reads the host's own timeline over another connection, so a cut line of the tested client
 * doesn't matter. A message that was taken twice would be listed twice.
 */
async function promptsOfAgent(): Promise<string[]> {
  const { entries } = await (await local.connect()).fetchAgentTimeline(agentId);
  return entries.flatMap(({ item }) => (item.type === "user_message" ? item.text : []));
}

/** From now on everything goes well, with a host that is as old as before. */
function mend(): void {
  const { withoutFeatures } = local.daemon.host.faults;
  // The whole object is replaced: every hook is gone, and only `withoutFeatures` is carried over.
  local.daemon.host.faults = withoutFeatures ? { withoutFeatures } : {};
}
function cutOnce(): void {
  // Before the cut, or the attempt after the reconnect would run into the same hook and be cut
  // again.
  mend();
  local.daemon.sessions.drop();
}
function loseRequest(): never {
  cutOnce();
  throw new Error("Never got here");
}
/** The daemon ends before it can answer, and the next one holds what it had written. */
async function restart(): Promise<never> {
  mend();
  // Not awaited, since the hook itself must never settle: the promise below keeps the old daemon
  // from answering. The session gets a new client once the next daemon is up.
  void local.restart().then(async () => follow(await local.connect()));
  return new Promise(() => {});
}
/** The timeline begins anew, and goes on for more than a page. */
function replaceTimeline(): void {
  const agent = local.daemon.host.world.agents.get(agentId);
  agent.replaceTimeline();
  const item = { type: "plugin" as const, pluginId: "p", kind: "k", version: 1 };
  // Fifty later items push the message off the newest page, so it is found only by going back
  // through older ones.
  for (let id = 0; id < 50; id += 1) agent.record({ ...item, id: String(id) });
  cutOnce();
}

test.each<[string, Faults]>([
  ["the line is cut before the answer", { beforeAnswer: cutOnce }],
  ["the line is cut before the host has the message", { beforeRequest: loseRequest }],
  ["the host ends before the answer", { beforeAnswer: restart }],
  ["the line to an older host is cut before the answer", { beforeAnswer: cutOnce, withoutFeatures: true }],
  ["an older host begins its timeline anew", { beforeAnswer: replaceTimeline, withoutFeatures: ["messageReceipts"] }],
])("what is sent while connecting reaches the agent once when %s", async (_, faults) => {
  local.daemon.host.faults = faults;
  const client = follow(local.createClient());
  // Not awaited: the message is to be sent while the connection is still being made.
  void client.connect();
  await send(client);
  // Exactly one entry: an empty list would mean that the message got lost, and two that it was
  // sent again although the host had it.
  expect(await promptsOfAgent()).toEqual(["Hello"]);
  expect(await readKeptMessages()).toEqual([]);
});

test.each([
  ["ends what came of it", [], 1],
  ["ends nothing that the agent was given since", ["Something else"], 0],
])("a stop that was lost with the answer to its message %s", async (_, saidElsewhere, stops) => {
  const client = follow(await local.connect());
  const agent = local.daemon.host.world.agents.get(agentId);
  const stop = vi.spyOn(agent, "stop");
  // Says connected although the line has just been cut. Otherwise `cancelComposerAgent` would
  // return null before it marks the submission as stopped.
  const state = { isAgentRunning: true, isCancellingAgent: false, isConnected: true };
  local.daemon.host.faults = {
    beforeAnswer() {
      cutOnce();
      cancelComposerAgent({ client, serverId, agentId, ...state })?.catch(() => {});
      // Goes straight to the agent in the daemon, as from another device, so this session has no
      // submission for it.
      for (const text of saidElsewhere) void agent.prompt({ text });
    },
  };
  await send(client);
  expect(stop).toHaveBeenCalledTimes(stops);
  expect(await promptsOfAgent()).toEqual(["Hello", ...saidElsewhere]);
});

const findAgent = () => local.daemon.host.world.agents.get(agentId);
const tellMore = () => findAgent().prompt({ text: "Also" }, "steer");
async function tellMoreAtNextStop(): Promise<void> {
  // `lose` calls this and then `mend`, which empties the faults. Waiting one microtask puts the
  // new hook in place after that; set at once, it would be wiped out. It then tells the agent more
  // between the fetch in `repeatStop` and its cancel request, where only the `lastUserMessageAt`
  // passed along can tell.
  await Promise.resolve(); // Until this one is lost.
  local.daemon.host.faults = {
    beforeRequest: ({ type }) => (type === "cancel_agent_request" ? tellMore() : undefined),
  };
}
/** It is at this until it is stopped. */
function beginWork(): void {
  findAgent().goOn(async (turn) => {
    // Asks again after each answer, so the turn never ends by itself. An allowed question is
    // followed by another within the same turn, which only the ids of the pending permissions
    // reveal.
    for (;;) await turn.ask({ kind: "tool", name: "Bash" });
  });
}
const answerIt = () => findAgent().answer(findAgent().snapshot.pendingPermissions[0]!.id, { behavior: "allow" });

// The count covers both attempts. In the second case the first stop has already worked and
// `beginWork` starts another turn, so the total stays 1 only if the repeated stop leaves that turn
// alone.
test.each<[string, lost: "request" | "answer", stops: number, meanwhile: (client: DaemonClient) => unknown]>([
  ["never arrived", "request", 1, () => {}],
  ["arrived before the agent went on by itself", "answer", 1, beginWork],
  ["never arrived before the agent was told more elsewhere", "request", 0, tellMore],
  ["never arrived before the agent was allowed to go on elsewhere", "request", 0, answerIt],
  ["never arrived before the person told it more", "request", 0, send],
  ["never arrived before the agent was told more just as it came again", "request", 0, tellMoreAtNextStop],
])("a stop whose line was lost ends what it was meant for, and that once: it %s", async (_, lost, stops, meanwhile) => {
  beginWork();
  const stop = vi.spyOn(findAgent(), "stop");
  const client = follow(await local.connect());
  // Taken before the stop is sent, as `repeatStop` compares the agent it finds with this state.
  const before = normalizeAgentSnapshot((await client.fetchAgent(agentId))!.agent, serverId);
  let more: unknown;
  const lose = ({ type }: { type: string }) => {
    // Other requests pass untouched, among them the message that `send` puts on its way in one of
    // the cases.
    if (type !== "cancel_agent_request") return;
    more = meanwhile(client);
    loseRequest();
  };
  local.daemon.host.faults = lost === "request" ? { beforeRequest: lose } : { beforeAnswer: lose };
  await expect(client.cancelAgent(agentId)).rejects.toThrow(DaemonConnectionError);
  await repeatStop(before);
  // A message sent meanwhile has to be settled before the stops are counted.
  await more;
  expect(stop).toHaveBeenCalledTimes(stops);
});

test("what never left the device comes back as soon as that is sure", async () => {
  local.daemon.host.faults = { stalled: true };
  // The attempt to connect gives up after 100 ms, so the message has certainly not gone out and
  // needs no search in the timeline.
  const client = follow(local.createClient({ connectTimeoutMs: 100 }));
  void client.connect();
  await expect(send(client)).rejects.toThrow(RequestNotSentError);
});

test("a message ends with its host", async () => {
  const client = follow(await local.connect());
  const isTaken = createDeferred();
  // Reports that the host has the message, then never lets the answer go. The session is thus
  // cleared while the outcome is still open.
  local.daemon.host.faults = { beforeAnswer: () => (isTaken.resolve(), new Promise(() => {})) };
  const sent = send(client);
  await isTaken.promise;
  clearSession(serverId);
  void client.close();
  await expect(sent).rejects.toThrow("Failed to send");
  await vi.waitFor(async () => expect(await readKeptMessages()).toEqual([]));
});

test.each([true, false])(
  "what was being sent when the app ended is seen to (the agent has it: %s)",
  async (isThere) => {
    const client = await local.connect();
    // Records written directly, as an earlier run would have left them. The second one goes to an
    // agent that doesn't exist, so the host must refuse it.
    const left = { serverId, agentId, text: "Hello", attachments: [], sentAt: Date.now() };
    await keepMessage({ ...left, clientMessageId: "known" });
    await keepMessage({ ...left, clientMessageId: "refused", agentId: "gone" });
    if (isThere) await client.sendAgentMessage(agentId, "Hello", { messageId: "known" });

    const returnToDraft = vi.fn<TakeBack>();
    const resumed = resumeSentMessages(returnToDraft);
    // The session still has no client here. Both messages, one per agent, are on screen before the
    // host can be reached.
    await vi.waitFor(() => expect(sessionStore.getState().sessions.get(serverId)?.agentStreamHead.size).toBe(2));
    follow(client);
    await resumed;
    // One "Hello" in either case: with `isThere` the message is recognized by its id "known" and
    // not sent again, without it the message is sent now.
    expect(await promptsOfAgent()).toEqual(["Hello"]);
    expect(returnToDraft.mock.calls).toEqual([[expect.objectContaining({ agentId: "gone" }), expect.any(Error)]]);
    await vi.waitFor(async () => expect(await readKeptMessages()).toEqual([]));
  },
);
