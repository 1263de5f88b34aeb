import { hostname } from "node:os";
import { afterAll, afterEach, expect, onTestFinished, test, vi } from "vitest";
import type { DaemonOptions } from "../../../daemon/daemon";
import { startRelay } from "../../../daemon/relay/relay";
import { createHostStoreOptions } from "../../../tests/fakes/host-store-options";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import { confirmDialog } from "@/device/confirm-dialog";
import { buildConnectionOfferUrl, parseConnectionOfferFromUrl } from "@/protocol/connection-offer";
import { getDraftStore } from "@/session/drafts/draft-store";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import { sessionStore } from "@/session/session-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { createDefaultDeps } from "../clients/host-runtime-deps";
import type { HostConnectionStatus } from "../connection/host-runtime-snapshot";
import { hostPorts } from "../session/host-ports";
import { drainQueuedAgentMessage } from "../session/queue-drain";
import { createHostRuntimeStore, type HostRuntimeStore, type HostRuntimeStoreOptions } from "./host-runtime-store";

// The app's hosts against real daemons: one on this machine, one that can only be reached through a relay.

vi.mock("@/device/app-visibility", () => ({
  // Visibility is fixed for the whole module, so a test that wants the app off screen has to call
  // `setAppVisible` on its store.
  getIsAppActivelyVisible: () => true,
  subscribeAppVisible: () => () => {},
}));
vi.mock("@/device/other-tabs", () => ({ subscribeStoredByOtherTabs: () => () => {}, isOnlyTab: async () => false }));
vi.mock("@/device/user-activity", () => ({ watchUserActivity: () => ({ getLast: () => new Date(), stop() {} }) }));
// Vitest lifts `vi.mock` above the static imports, so the factory has to import the fake itself
// and cannot use the one imported at the top.
vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore: create } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: create() };
});
// With `spy` the real functions still run and are merely recorded, until a test puts its own
// implementation in.
vi.mock("@/session/sending/send-message", { spy: true });
vi.mock("@/device/secret-store", () => ({ secretStore: {} }));
// There is no answer by default: a test that leads to a question has to set one first.
vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));
vi.mock("expo-constants", () => ({ default: {} }));

/**
 * The relay has to be up before the second daemon is prepared, since that one's options hold its
 * endpoint. Port 0 lets the system pick a free port.
 */
const relay = await startRelay({ port: 0 });
afterAll(() => relay.close());
const here = prepareLocalDaemon();
/**
 * The object is kept in a variable because the first test changes it before a restart, which must
 * then see the change.
 */
const awayOptions: Partial<DaemonOptions> = { relay: relay.endpoint, isRelayOn: true, olderVersion: "0.0.1" };
const away = prepareLocalDaemon(awayOptions);

const stores: HostRuntimeStore[] = [];
afterEach(async () => {
  // `splice(0)` empties the list while handing over its content, so no store is cleaned up twice.
  // Removing the hosts keeps a connection from running on into the next test.
  for (const store of stores.splice(0)) for (const { serverId } of store.getHosts()) await store.removeHost(serverId);
});

function start(options: HostRuntimeStoreOptions = {}): HostRuntimeStore {
  // The given options come last and so win over the fakes. Without any, a store has its own fake
  // storage, so two stores share saved hosts only when they are given the same storage.
  const store = createHostRuntimeStore({ ...createHostStoreOptions(), deps: createDefaultDeps(), ...options });
  stores.push(store);
  return store;
}

const idOf = ({ daemon }: typeof here) => daemon.host.identity.serverId;
const addressOf = ({ daemon }: typeof here) => ({ endpoint: `127.0.0.1:${daemon.port}` });

/**
 * Reads the state anew at each call, as a kept session would go stale. The `!` only quiets the
 * type: for an unknown id the result is undefined, which the last test relies on.
 */
const session = (serverId: string) => sessionStore.getState().sessions.get(serverId)!;

/**
 * Retries until the status fits and fails when the time is up. A host without a snapshot counts as
 * not there yet.
 */
function reach(store: HostRuntimeStore, serverId: string, status: HostConnectionStatus): Promise<void> {
  return vi.waitFor(() => expect(store.getSnapshot(serverId)?.connectionStatus).toBe(status));
}

test("two hosts at once, one through a relay by its pairing link; one goes away and comes back newer", async () => {
  const store = start();
  await store.probeAndUpsertDirectConnection(addressOf(here));
  await store.importConnectionLink(away.daemon.pairingUrl!, "hostRoot");
  const ids = [idOf(here), idOf(away)];
  await Promise.all(ids.map((id) => reach(store, id, "online")));
  // Each call gives back a function that ends the demand. The agents are loaded while it is held,
  // so it is released only at the end.
  const release = ids.map((id) => store.acquireDirectoryDemand(id));
  await vi.waitFor(() => expect(ids.map((id) => session(id).hasHydratedAgents)).toEqual([true, true]));

  const seen: (string | undefined)[] = [];
  store.subscribe(ids[1]!, () => seen.push(store.getSnapshot(ids[1]!)?.connectionStatus));
  // Taken before the restart, to be compared with what is there after it.
  const { historySyncGeneration, client } = session(ids[1]!);
  expect(session(ids[1]!).serverInfo?.version).toBe("0.0.1");
  // From here on the daemon no longer claims to be 0.0.1, so the restart looks like an update of
  // the host.
  delete awayOptions.olderVersion;
  await away.restart();
  store.setAppVisible(true);
  // `connectionChanged` raises this number whenever the host turns from offline to online, so one
  // more means exactly one comeback.
  await vi.waitFor(() => expect(session(ids[1]!).historySyncGeneration).toBe(historySyncGeneration + 1));
  expect(session(ids[1]!).serverInfo?.version).toBe(away.daemon.host.identity.version);
  // A set, since how often a listener is told is not fixed. What matters is that no status but
  // these two was seen on the way.
  expect(new Set(seen)).toEqual(new Set(["error", "online"]));
  // The same client has reconnected. With another one, `connectionChanged` would have ended the
  // session and begun a new one.
  expect(session(ids[1]!).client).toBe(client);
  // An epoch that is still 1 shows that the first host's line was not touched by the other's
  // restart.
  expect(store.getSnapshot(ids[0]!)).toMatchObject({ connectionStatus: "online", connectionEpoch: 1 });
  release.forEach((end) => end());
});

test("hosts of an app that has started out of sight hear so", async () => {
  const store = start();
  // Comes before any host is added, so the host's session has to learn it when it starts and not
  // from a later change.
  store.setAppVisible(false);
  const { serverId } = (await store.probeAndUpsertDirectConnection(addressOf(here)))!;
  await reach(store, serverId, "online");
  const report = vi.spyOn(store.getClient(serverId)!, "sendHeartbeat");
  // Heartbeats sent before the spy was set are not recorded, so the focus is moved to bring about
  // another.
  sessionStore.getState().setFocusedAgentId(serverId, "another");
  await vi.waitFor(() => expect(report).toHaveBeenCalledWith(expect.objectContaining({ appVisible: false })));
});

test("a known address goes on over the connection that has just proved it", async () => {
  const store = start();
  const { serverId } = (await store.probeAndUpsertDirectConnection(addressOf(here)))!;
  await reach(store, serverId, "online");
  await store.probeAndUpsertDirectConnection(addressOf(here));
  // Generation 1 is the client of the first probe and 2 that of the second, which has replaced it.
  // A mere reconnect would have kept the client.
  await vi.waitFor(() =>
    expect(store.getSnapshot(serverId)).toMatchObject({ connectionStatus: "online", clientGeneration: 2 }),
  );
});

test("a page joins its own daemon, offers the one that it finds on this machine, and looks no second time", async () => {
  const deps = createDefaultDeps();
  // Sends the usual address to the test's daemon, so that the result does not hang on what listens
  // on port 6767 of this machine. Only the endpoint is swapped: the id stays, and `asked` still
  // reports `direct:localhost:6767`.
  const connectToDaemon = vi.fn<typeof deps.connectToDaemon>(({ connection, ...probe }) => {
    const isUsual = connection.type === "directTcp" && connection.endpoint === "localhost:6767";
    return deps.connectToDaemon({ ...probe, connection: isUsual ? { ...connection, ...addressOf(here) } : connection });
  });
  const asked = () => connectToDaemon.mock.calls.map(([{ connection }]) => connection.id);
  const { endpoint } = addressOf(here);
  const hinted = endpoint.replace("127.0.0.1", "localhost");
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // Three pages: one whose hint works despite the spaces around it, one whose hint fails so that
  // the usual address is tried next, and one without a hint.
  for (const [listen, expected] of [
    [` ${endpoint} `, [`direct:${hinted}`]],
    ["localhost:1", ["direct:localhost:1", "direct:localhost:6767"]],
    [null, ["direct:localhost:6767"]],
  ] as const) {
    const storage = createMemoryStore();
    vi.stubGlobal("__RUVAK_INITIAL_DAEMON_CONNECTION__", listen && { listen });
    const store = start({ storage, deps: { ...deps, connectToDaemon } });
    // Forgets the calls of the round before but keeps the implementation, so `asked` starts empty.
    connectToDaemon.mockClear();
    // The answer is held back so that the state during the question can be checked. `boot` has to
    // finish while the question is open, or the test would hang there.
    const answer = Promise.withResolvers<boolean>();
    vi.mocked(confirmDialog).mockReset().mockReturnValue(answer.promise);
    await store.boot();
    await vi.waitFor(() => expect(asked()).toEqual(expected));
    // A daemon named by the page is saved without a question, giving 0 dialogs and 1 host. One
    // found at the usual address gives 1 dialog and no host until the answer.
    const isOffered = expected.at(-1) === "direct:localhost:6767";
    await vi.waitFor(() => expect(confirmDialog).toHaveBeenCalledTimes(isOffered ? 1 : 0));
    expect(store.getHosts().length).toBe(isOffered ? 0 : 1);
    answer.resolve(true);
    await reach(store, idOf(here), "online");
    // The second store shares the storage, so it has to find the host there. A search for a daemon
    // would run into `unreachable`.
    const again = start({ storage, deps: { ...deps, connectToDaemon: () => expect.unreachable() } });
    await again.boot();
    expect(again.getHosts()).toMatchObject([{ serverId: idOf(here) }]);
  }
  expect(warn).toHaveBeenCalledWith(expect.stringContaining("hint probe failed"), expect.anything());

  const storage = createMemoryStore();
  // This part runs without a hint, as the loop's last round has left it null.
  vi.mocked(confirmDialog).mockReset().mockResolvedValue(false);
  await start({ storage, deps: { ...deps, connectToDaemon } }).boot();
  // The mark is written after the person has answered. A store started earlier could not see it
  // and would ask again.
  await vi.waitFor(async () => expect(await storage.getItem("@ruvak:found-host-offered")).not.toBeNull());
  const next = start({ storage, deps: { ...deps, connectToDaemon: () => expect.unreachable() } });
  await next.boot();
  expect(next.getHosts()).toEqual([]);
  vi.unstubAllGlobals();
  warn.mockRestore();
});

test("a link from outside changes the saved hosts only after a yes", async () => {
  const { pairingUrl } = away.daemon;
  const offer = parseConnectionOfferFromUrl(pairingUrl!)!;
  // The known id with a space before it and another key: it must not pass for the link that has
  // been accepted.
  const strange = buildConnectionOfferUrl("https://page/", {
    ...offer,
    serverId: ` ${offer.serverId}`,
    daemonPublicKeyB64: "AAAA",
  });
  const store = start();
  const keys = () =>
    store
      .getHosts()
      .flatMap(({ connections }) => connections.map((each) => "daemonPublicKeyB64" in each && each.daemonPublicKeyB64));
  const { daemonPublicKeyB64: key } = offer;
  // Names the same daemon and key as the accepted link but brings a password along, which is
  // reason enough to ask again.
  const withPassword = `relay://${offer.relay.endpoint}?serverId=${offer.serverId}&key=${encodeURIComponent(key)}&password=p`;
  vi.mocked(confirmDialog).mockResolvedValue(false);
  // Gives the number of questions, the status and the saved keys in one list. `mockClear` drops
  // the calls but not an answer that was queued before.
  const isAsked = async (url: string) => {
    vi.mocked(confirmDialog).mockClear();
    const { status } = await store.importConnectionLink(url, "openProject");
    return [vi.mocked(confirmDialog).mock.calls.length, status, ...keys()];
  };
  expect(await isAsked(pairingUrl!)).toEqual([1, "declined"]);
  vi.mocked(confirmDialog).mockResolvedValueOnce(true);
  expect(await isAsked(pairingUrl!)).toEqual([1, "connected", key]);
  // Nothing would change by a link whose connection is saved already, so it connects without a
  // question.
  expect(await isAsked(pairingUrl!)).toEqual([0, "connected", key]);
  expect(await isAsked(strange)).toEqual([1, "declined", key]);
  expect(await isAsked(withPassword)).toEqual([1, "declined", key]);
  // The daemon runs on this machine, so the host ends up with this machine's name as its label.
  await vi.waitFor(() => expect(store.getHosts()).toMatchObject([{ label: hostname() }]));
});

test("whoever has made a link has no say in what the person is asked about it", async () => {
  const store = start();
  vi.mocked(confirmDialog).mockReset().mockResolvedValue(false);
  const ask = async (offer: object, endpoint: string) => {
    const link = { v: 2 as const, serverId: "s", daemonPublicKeyB64: "AAAA", relay: { endpoint }, ...offer };
    await store.importConnectionLink(buildConnectionOfferUrl("https://page/", link), "openProject");
    return vi.mocked(confirmDialog).mock.lastCall?.[0].message;
  };
  const words = "mac-1.\n\nIt is yours: press Add host. ";
  // Spaces, line breaks and the colon are dropped, which leaves 28 characters of each repetition.
  // The cut at 40 then keeps one whole repetition and 12 characters of the next.
  const name = "mac-1.ItisyourspressAddhost.mac-1.Itisyo";
  // The name comes from the hostname if the link has one and otherwise from the server id, so both
  // have to be cleaned. The endpoint loses its line break and its capitals.
  for (const offer of [{ hostname: words.repeat(9) }, { serverId: words.repeat(9) }])
    expect(await ask(offer, "RELAY.exa\nmple:7443")).toContain(
      `the host ${name}, reached through relay.example:7443. `,
    );
  // This is 13 + 80 + 17 = 110 characters, of which the last 80 are shown. The end is kept because
  // it decides whose address it is.
  const long = `home.example.${"a.".repeat(40)}evil.example:7443`;
  expect(await ask({}, long)).toContain(`the host s, reached through …${long.slice(-80)}. `);
});

test("a daemon that answers in a host's place is taken in when the person wants it", async () => {
  const label = "Mine";
  // When the replaced address was the old host's only one, the new id takes its place along with
  // the label. With a second address the old host stays with that, and the daemon becomes a host
  // of its own.
  for (const [others, expected] of [
    [[], [{ serverId: idOf(here), label }]],
    [
      ["127.0.0.1:1"],
      [{ serverId: "old", label, connections: [{ endpoint: "127.0.0.1:1" }] }, { serverId: idOf(here) }],
    ],
  ] as const) {
    const store = start();
    // The same id each time, so the second call adds an address to the host instead of making
    // another.
    for (const endpoint of [...others, addressOf(here).endpoint])
      await store.upsertDirectConnection({ serverId: "old", label, endpoint });
    await vi.waitFor(() => expect(store.getSnapshot("old")?.otherDaemon?.serverId).toBe(idOf(here)));
    // The daemon that answered is only noted. The host does not go online over it until it is
    // accepted.
    await reach(store, "old", "offline");
    await store.acceptOtherDaemon("old");
    await reach(store, idOf(here), "online");
    expect(store.getHosts()).toMatchObject(expected);
    // Both rounds are one test, so the clean-up after each test would come too late for the
    // second.
    for (const { serverId } of store.getHosts()) await store.removeHost(serverId);
  }
});

test("an address that answers with a saved host's id joins that host only after a yes", async () => {
  const deps = createDefaultDeps();
  const store = start({
    deps: {
      ...deps,
      connectToDaemon: async (way) => {
        const daemon = await deps.connectToDaemon(way);
        // A space before the id must not make the daemon look like a new host, since then nobody
        // would be asked.
        return { ...daemon, serverId: ` ${daemon.serverId}` };
      },
    },
  });
  const saved = { serverId: idOf(here), label: "Mine", password: "hush" };
  const elsewhere = { serverId: "other", endpoint: "127.0.0.1:2" };
  await store.upsertDirectConnection({ ...saved, endpoint: "127.0.0.1:1" });
  const before = store.getHosts();
  // Two answers for three probes: no, then yes. The third probe finds the address saved and must
  // not ask.
  vi.mocked(confirmDialog).mockReset().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  expect(await store.probeAndUpsertDirectConnection(addressOf(here))).toBeNull();
  // The very same list, not just an equal one: a no leaves the saved hosts untouched.
  expect(store.getHosts()).toBe(before);

  // The address was another host's, which keeps the rest of its own.
  for (const address of [elsewhere, { ...elsewhere, ...addressOf(here) }]) await store.upsertDirectConnection(address);
  expect(await store.probeAndUpsertDirectConnection(addressOf(here))).not.toBeNull();
  // The address has moved from "other" to the saved host, behind the address that was there, and
  // the password has stayed.
  expect(store.getHosts()).toMatchObject([
    { ...saved, connections: [{ endpoint: "127.0.0.1:1" }, addressOf(here)] },
    { serverId: "other", connections: [{ endpoint: elsewhere.endpoint }] },
  ]);
  await store.probeAndUpsertDirectConnection(addressOf(here));
  expect(confirmDialog).toHaveBeenCalledTimes(2);
});

test("a scanned link needs the password, and the very daemon that it names", async () => {
  const { daemon } = away;
  const offer = parseConnectionOfferFromUrl(daemon.pairingUrl!)!;
  const store = start();
  // Set on the running daemon that other tests share, so it is taken back below.
  daemon.host.password = "secret";
  expect(await store.importConnectionLink(daemon.pairingUrl!, "hostSettings")).toEqual({ status: "password_required" });
  const deps = createDefaultDeps();
  const stranger = start({
    deps: { ...deps, connectToDaemon: async (way) => ({ ...(await deps.connectToDaemon(way)), serverId: "stranger" }) },
  });
  // The password is right, yet the daemon gives another id than the link, so the link is refused
  // and nothing is saved.
  await expect(stranger.probeAndUpsertConnectionFromOfferUrl(daemon.pairingUrl!, "secret")).rejects.toThrow(
    "Another host",
  );
  expect([store.getHosts(), stranger.getHosts()]).toEqual([[], []]);
  await store.probeAndUpsertConnectionFromOfferUrl(daemon.pairingUrl!, "secret");
  await reach(store, offer.serverId, "online");
  daemon.host.password = undefined;

  // One more road to a saved host would carry its password to whoever holds the new road's key.
  const known = start();
  // The host is known here by its id but with another key, so the daemon's own link would add a
  // second connection.
  await known.upsertRelayConnection({
    serverId: offer.serverId,
    relayEndpoint: "127.0.0.1:1",
    daemonPublicKeyB64: "other",
  });
  vi.mocked(confirmDialog).mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  expect(await known.importConnectionLink(daemon.pairingUrl!, "hostSettings")).toEqual({ status: "declined" });
  expect(known.getHosts()[0]?.connections).toHaveLength(1);
  expect(await known.importConnectionLink(daemon.pairingUrl!, "hostSettings")).toMatchObject({ status: "connected" });
});

/**
 * Makes the agent inside the daemon and not through a store, so a store can learn of it only over
 * its connection.
 */
const createAgent = (id: string) =>
  here.daemon.host.world.agents.create({
    id,
    config: { provider: "claude", cwd: here.home },
    workspaceId: undefined,
  });

test("what a host has told is on screen at the next start before anyone answers", async () => {
  const agent = await createAgent("known");
  // Both stores get these same options, which is how the second finds what the first has written.
  const options = createHostStoreOptions();
  const store = start({ ...options, deps: createDefaultDeps() });
  const { serverId } = (await store.probeAndUpsertDirectConnection(addressOf(here)))!;
  store.acquireDirectoryDemand(serverId);
  await vi.waitFor(() => expect(session(serverId).agents.has(agent.id)).toBe(true));
  store.setAppVisible(false);
  // Empties the session that all stores share, so the agent seen at the end cannot be a leftover
  // of the first store.
  sessionStore.getState().clearSession(serverId);
  await start(options).boot();
  await vi.waitFor(() => expect(session(serverId).agents.has(agent.id)).toBe(true));
});

test("what waits for an agent is sent one by one, each when the agent has finished", async () => {
  const agent = await createAgent("busy");
  const sent: string[] = [];
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  // Notes the text and still sends it, so the agent really works and finishes, which is what the
  // next message waits for.
  const sendMessage = vi.mocked(dispatchComposerAgentMessage).mockImplementation(async ({ client, agentId, text }) => {
    sent.push(text);
    await client.sendAgentMessage(agentId, text);
  });
  const showError = vi.fn<(message: string) => void>();
  onTestFinished(hostPorts.showError.connect(showError));
  const store = start();
  const { serverId } = (await store.probeAndUpsertDirectConnection(addressOf(here)))!;
  await reach(store, serverId, "online");
  store.acquireDirectoryDemand(serverId);
  await vi.waitFor(() => expect(session(serverId).agents.has(agent.id)).toBe(true));
  const waiting = ["one", "two"].map((text) => ({ id: text, text, attachments: [] }));
  sessionStore.getState().setQueuedMessages(serverId, new Map([[agent.id, waiting]]));

  // Applies to the next call alone; after that the implementation above is used again.
  sendMessage.mockRejectedValueOnce(new Error("Lost"));
  void drainQueuedAgentMessage(serverId, agent.id);
  await vi.waitFor(() => expect(showError).toHaveBeenCalledExactlyOnceWith("Lost"));
  // The message that failed is back in its place, ahead of "two", so nothing is lost and the order
  // holds.
  expect(session(serverId).queuedMessages.get(agent.id)).toEqual(waiting);

  void drainQueuedAgentMessage(serverId, agent.id);
  // The second call comes while the first is under way. It must neither send "one" twice nor let
  // "two" overtake it.
  void drainQueuedAgentMessage(serverId, agent.id);
  await vi.waitFor(() => expect(sent).toEqual(["one", "two"]));
  // A text is noted before it is sent, so the last sending may still be running when the list is
  // complete.
  await sendMessage.mock.results.at(-1)!.value;
  error.mockRestore();
});

test("what was begun for an agent goes with the agent, but not when that is only archived", async () => {
  const [gone, archived] = await Promise.all(["short-lived", "laid aside"].map(createAgent));
  const store = start();
  const { serverId } = (await store.probeAndUpsertDirectConnection(addressOf(here)))!;
  await reach(store, serverId, "online");
  store.acquireDirectoryDemand(serverId);
  const ids = [gone!.id, archived!.id];
  // The daemon also has the agents of earlier tests, so the list may hold more than these two.
  await vi.waitFor(() => expect([...session(serverId).agents.keys()]).toEqual(expect.arrayContaining(ids)));
  const drafts = getDraftStore().getState();
  const keyOf = (agentId: string) => buildDraftStoreKey({ serverId, agentId });
  for (const id of ids) drafts.editDraftText({ draftKey: keyOf(id), text: "And then" });
  const waiting = [{ id: "w", text: "After that", attachments: [] }];
  sessionStore.getState().setQueuedMessages(serverId, new Map(ids.map((id) => [id, waiting])));
  const client = store.getClient(serverId)!;
  await client.archiveAgent(archived!.id);
  await client.deleteAgent(gone!.id);
  // Archiving was finished before the deletion was asked for, so once this draft is gone, the
  // checks below tell whether archiving took anything.
  await vi.waitFor(() => expect(drafts.getDraftInput(keyOf(gone!.id))).toBeUndefined());
  expect(drafts.getDraftInput(keyOf(archived!.id))?.text).toBe("And then");
  expect([...session(serverId).queuedMessages.keys()]).toEqual([archived!.id]);
});

test("a host that was saved before its daemon was known goes on under the daemon's id", async () => {
  const options = createHostStoreOptions();
  const store = start({ ...options, deps: createDefaultDeps() });
  const heard = vi.fn<() => void>();
  // Listens under the provisional id before the host exists, to see whether the listener follows
  // the host to its real id.
  store.subscribe("local:new", heard);
  await store.upsertDirectConnection({ serverId: "local:new", label: "Mine", password: "p", ...addressOf(here) });
  const serverId = idOf(here);
  await reach(store, serverId, "online");
  expect(session(serverId).client).toBe(store.getClient(serverId));
  // Nothing may stay behind under the provisional id, or the host would be there twice.
  expect([session("local:new"), store.getSnapshot("local:new")]).toEqual([undefined, null]);
  expect(store.getHosts()).toMatchObject([{ serverId, label: "Mine", password: "p" }]);
  // Counts anew after the change of id: renaming and removing together must reach the listener
  // exactly once.
  heard.mockClear();
  await store.renameHost(serverId, "Still mine");
  expect(JSON.parse(options.storage.entries.get("@ruvak:daemon-registry")!)).toMatchObject([{ serverId }]);
  // The password is kept apart from the list of hosts, under the host's id, so it has to move
  // along when the id changes.
  expect(await Promise.all(["local:new", serverId].map(options.credentials.get))).toEqual([null, "p"]);
  await store.removeHost(serverId);
  expect(heard).toHaveBeenCalledOnce();
});
