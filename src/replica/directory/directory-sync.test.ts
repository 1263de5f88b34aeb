/*
 * Runs a DirectorySync against a local daemon and checks that the session ends up with what the
 * host lists. The tests share one set of variables, filled anew before each: the client, the
 * SQLite-backed cache, the log of request types and the hook that delays or refuses requests. A
 * start wires a sync to the client's connection status, and following adds demand and waits for
 * the refresh. Starting again within a test drops the session but keeps the cache, which is how a
 * restart of the app is played.
 */
import { randomUUID } from "node:crypto";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { openDatabaseAsync } from "expo-sqlite";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import { queryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import { shareConnection } from "@/device/database";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import type { SessionInboundMessage } from "@/protocol/session-messages";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { prepareLocalDaemon } from "../../../tests/local-daemon";
import { ReplicaCache } from "../cache/replica-cache";
import { createSqliteReplicaRowStore } from "../cache/row-store";
import { archiveAgent } from "./archive-agent";
import { isAgentArchiving } from "./archive-pending";
import { DirectorySync } from "./directory-sync";
import { clearWorkspaceArchivePending, markWorkspaceArchivePending } from "./workspace-archive-pending";

const local = prepareLocalDaemon();
const world = () => local.daemon.host.world;

let serverId: string;
let client: DaemonClient;
let cache: ReplicaCache;
let asked: string[];
/** Runs before the host carries out a request: may delay or refuse it. */
let meddle: (message: SessionInboundMessage) => Promise<void> | void;
/**
 * Looked up at each call, because start() clears the session and sets up another under the same
 * id.
 */
const session = () => sessionStore.getState().sessions.get(serverId)!;
const agentIds = () => [...session().agents.keys()].toSorted();
const callbacks = {
  onAgentStoppedRunning: vi.fn<(agentId: string) => void>(),
  onAgentRemoved: vi.fn<(agentId: string, isOpen: boolean) => void>(),
  onWorkspaceRemoved: vi.fn<(workspaceId: string) => void>(),
  markAgentLoading: vi.fn<() => void>(),
  markAgentReady: vi.fn<() => void>(),
  markAgentError: vi.fn<(message: string) => void>(),
  markWorkspaces: vi.fn<(error: string | null) => void>(),
};

beforeEach(async () => {
  // The id also names the database, so a test finds no copy that an earlier one left on the
  // device.
  serverId = randomUUID();
  client = await local.connect();
  cache = new ReplicaCache(createSqliteReplicaRowStore(shareConnection(await openDatabaseAsync(serverId)), 1));
  cache.setHosts([serverId]);
  asked = [];
  meddle = () => {};
  local.daemon.host.faults.beforeRequest = (message) => {
    asked.push(message.type);
    return meddle(message);
  };
});

let stop = () => {};
afterEach(async () => {
  // The sync is disposed of before the agents go, and the mocks are cleared last, so that calls
  // made during the clean-up do not count in the next test.
  stop();
  await Promise.all(world().agents.all.map(({ id }) => world().agents.delete(id)));
  vi.clearAllMocks();
});

/** Follows the host as the app does when it starts: with nothing but the device's copy. */
function start(): DirectorySync {
  // Ends the sync of an earlier start in the same test, so that two never write to one session.
  stop();
  const { clearSession, initializeSession, updateSessionServerInfo } = sessionStore.getState();
  clearSession(serverId);
  initializeSession(serverId, client, 1);
  const sync = new DirectorySync(serverId, callbacks, cache);
  // The client and its generation stay the same through a break, so the epoch is what tells
  // connections apart: the first is 1, and the one after a reconnect is 2.
  let connectionEpoch = 0;
  const stopListening = client.subscribeConnectionStatus(({ status }) => {
    const isOnline = status === "connected";
    if (isOnline) {
      connectionEpoch += 1;
      // Comes before connectionChanged, which may start a refresh at once; the session then knows
      // the host's info already.
      updateSessionServerInfo(serverId, client.getLastServerInfoMessage()!);
    }
    const source = { clientGeneration: 1, connectionEpoch };
    sync.connectionChanged({ client, status: isOnline ? "online" : "offline", source });
  });
  stop = () => {
    // In this order, since a status heard after dispose() would make the sync open a new link.
    stopListening();
    sync.dispose();
  };
  return sync;
}

const makeAgents = (count: number) =>
  Promise.all(
    Array.from({ length: count }, () =>
      world().agents.create({
        id: randomUUID(),
        config: { provider: "claude", cwd: local.home },
        workspaceId: undefined,
      }),
    ),
  );

async function makeWorkspace(): Promise<string> {
  const folder = join(local.home, randomUUID());
  await mkdir(folder);
  return (await client.openProject(folder)).workspace!.id;
}

async function reconnect(whileAway: () => unknown): Promise<void> {
  // Switched off before the drop, or the client could be back before whileAway has done its
  // changes.
  client.setReconnectEnabled(false);
  local.daemon.sessions.drop();
  await vi.waitFor(() => expect(client.isConnected).toBe(false));
  await whileAway();
  client.setReconnectEnabled(true);
  await client.connect();
}

const pages = () => asked.filter((type) => type === "fetch_agents_request").length;

const listedOnHost = () =>
  world()
    .agents.directory.entries.filter(({ archivedAt }) => !archivedAt)
    .map(({ id }) => id)
    .toSorted();

/**
 * The demand already starts a refresh if the host is online, and refreshDemand() then gives that
 * same promise, so the lists are asked for once and a failure reaches the caller. The token is
 * never handed back, so the demand lasts until the sync is disposed of.
 */
async function follow(): Promise<DirectorySync> {
  const sync = start();
  sync.setDemand({}, true);
  await sync.refreshDemand();
  return sync;
}

test("the whole list comes once, in pages; after a break only what is new", async () => {
  const [gone, archived, renamed] = await makeAgents(230);
  const sync = await follow();
  expect(agentIds()).toEqual(listedOnHost());
  expect(pages()).toBe(2);

  asked = [];
  sync.setDemand({}, true);
  sync.setAgentRouteDemand([renamed!.id, archived!.id]);
  // Works as a barrier: a request caused by the two calls above would have been sent before the
  // ping and stand in the log.
  await client.ping();
  expect(asked).toEqual(["ping"]);

  const before = session().agents;
  const persist = vi.spyOn(cache, "commitDirectoryMutations");
  await reconnect(async () => {
    await world().agents.delete(gone!.id);
    await archived!.archive(new Date().toISOString());
    renamed!.change({ title: "New" });
  });
  await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
  expect(pages()).toBe(1);
  // Compares by identity: agents that did not change must keep their object, so only the renamed
  // one may differ.
  const changed = [...session().agents.values()].filter((agent) => before.get(agent.id) !== agent);
  expect(changed.map(({ title }) => title)).toEqual(["New"]);
  // One deleted, one archived and one renamed make three. Calls that only save a cursor pass an
  // empty list and add nothing to the count.
  expect(persist.mock.calls.flatMap(([, changes]) => changes)).toHaveLength(3);
  // What is written to an agent that is open must not go with it.
  expect(new Map(callbacks.onAgentRemoved.mock.calls)).toEqual(
    new Map([
      [gone!.id, false],
      [archived!.id, true],
    ]),
  );
});

test("a refresh that fails half-way leaves no gap, whatever is pushed after it, also for the next start", async () => {
  await makeAgents(230);
  // The first page is asked for without a cursor and gets its answer; the second is refused, so
  // the refresh breaks off with part of the list fetched.
  meddle = (message) => {
    if (message.type === "fetch_agents_request" && message.page?.cursor) throw new Error("Busy");
    if (message.type === "fetch_workspaces_request") throw new Error("Busy");
  };
  await expect(follow()).rejects.toThrow("Busy");
  expect(callbacks.markAgentError).toHaveBeenCalledWith(expect.stringContaining("Busy"));
  const [pushed] = await makeAgents(1);
  await client.addProject(local.home);
  await vi.waitFor(() => expect(session().projects.size).toBe(1));
  // Nothing of the page that did arrive is shown, only the agent that was pushed.
  expect(agentIds()).toEqual([pushed!.id]);

  meddle = () => {};
  // Had the push moved the saved cursor, the host would now tell only what came after it, and the
  // 230 earlier agents would stay missing.
  await follow();
  expect(agentIds()).toEqual(listedOnHost());
});

test("a host that could not tell its lists is asked again, and it is known why they are not there", async () => {
  // The retry waits on setTimeout, so faking these two is enough to move it on without really
  // waiting.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  await makeAgents(1);
  meddle = ({ type }) => {
    if (type === "fetch_agents_request" || type === "fetch_workspaces_request") throw new Error("Busy");
  };
  await expect(follow()).rejects.toThrow("Busy");
  expect(callbacks.markWorkspaces.mock.calls).toEqual([[expect.stringContaining("Busy")]]);
  meddle = () => {};
  // The connection has held all along, so no reconnect helps here: it is the timer set by the
  // failed refresh that asks again.
  await vi.advanceTimersByTimeAsync(1000);
  await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
  await vi.waitFor(() => expect(callbacks.markWorkspaces).toHaveBeenLastCalledWith(null));
});

test("what was pushed before a list was told does not undo what the list says", async () => {
  const workspaceId = await makeWorkspace();
  const sync = await follow();
  const other = await local.connect();
  // Each rename is made just before the host answers that list request, so its push can arrive
  // ahead of the answer. The title must end as the later one, "Second".
  const renames: Record<string, string> = { "project.list.request": "First", fetch_workspaces_request: "Second" };
  meddle = async ({ type }) => {
    if (renames[type]) await other.setWorkspaceTitle(workspaceId, renames[type]);
  };
  // Asks again although this connection has fetched the lists already, because refreshDemand()
  // forces it.
  await sync.refreshDemand();
  expect(session().workspaces.get(workspaceId)?.title).toBe("Second");
});

test("the device's copy is there before the host answers, and is put right when it is too old", async () => {
  const [first] = await makeAgents(2);
  const workspaceId = await makeWorkspace();
  await follow();
  const { directory } = world().agents;
  await reconnect(async () => {
    // The client is still cut off, so what appears in the new session can only come from the copy
    // that follow() left.
    start().setDemand({}, true);
    await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
    expect([...session().workspaces.keys()]).toContain(workspaceId);

    await world().agents.delete(first!.id);
    // More than the host remembers.
    for (let count = 0; count < 1001; count += 1) {
      // Set and deleted at once, it leaves the list as it was but adds to the changes, until the
      // deletion of the first agent is too far back to be told.
      directory.set(`passing ${count}`, createAgentSnapshot());
      directory.delete(`passing ${count}`);
    }
  });
  await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
  // Two agents were stored and one was deleted, so the device's copy must be down to one as well.
  expect((await cache.readDirectory(serverId)).agents.size).toBe(1);
});

test("a workspace that is being archived stays hidden until its host has removed it, or the archiving failed", async () => {
  const [workspaceId, neighbourId] = [await makeWorkspace(), await makeWorkspace()];
  const sync = await follow();
  const isShown = () => session().workspaces.has(workspaceId);
  const workspace = session().workspaces.get(workspaceId)!;
  const pushed = async (title: string) => {
    await client.setWorkspaceTitle(workspaceId, title);
    // Renamed second on purpose: when its title shows, the push about the hidden workspace has had
    // its turn too.
    await client.setWorkspaceTitle(neighbourId, title);
    await vi.waitFor(() => expect(session().workspaces.get(neighbourId)?.title).toBe(title));
  };

  // Removing it from the session would not be enough, as the next word of the host would bring it
  // back; the mark keeps it out.
  markWorkspaceArchivePending({ serverId, workspaceId });
  sync.removeWorkspace(workspaceId);
  await pushed("After a push");
  expect(isShown()).toBe(false);
  await sync.refreshDemand();
  expect(isShown()).toBe(false);
  // No demand is set, so nothing is fetched, and the session shows what the copy alone gives: the
  // neighbour, but not the marked workspace.
  await start().restoreCachedDirectory();
  expect([isShown(), session().workspaces.has(neighbourId)]).toEqual([false, true]);

  clearWorkspaceArchivePending({ serverId, workspaceId });
  const next = await follow();
  // With the mark cleared, as after a failed archiving, the descriptor kept from before is
  // accepted again.
  next.acceptWorkspaces([workspace]);
  expect(isShown()).toBe(true);

  markWorkspaceArchivePending({ serverId, workspaceId });
  next.removeWorkspace(workspaceId);
  await client.archiveWorkspace(workspaceId);
  await vi.waitFor(() => expect(callbacks.onWorkspaceRemoved).toHaveBeenCalledWith(workspaceId));
  // The test does not clear the second mark itself. That the restored workspace shows means the
  // host's removal has ended the hiding.
  await client.restoreWorkspace(workspaceId);
  await vi.waitFor(() => expect(isShown()).toBe(true));
});

test("an archiving that its host never heard of is gone with the next start", async () => {
  const [agent] = await makeAgents(1);
  const workspaceId = await makeWorkspace();
  const sync = await follow();
  // Both changes stay on this side: no request goes out and no pending mark is set, so the next
  // start has to show what the host has.
  sync.archiveAgent(agent!.id, new Date().toISOString());
  sync.removeWorkspace(workspaceId);
  const next = await follow();
  expect(session().agents.get(agent!.id)?.archivedAt).toBeNull();
  expect(session().workspaces.has(workspaceId)).toBe(true);

  // One that it did hear of, though its word of that was lost.
  markWorkspaceArchivePending({ serverId, workspaceId });
  next.removeWorkspace(workspaceId);
  // Another client does the archiving while this one is away, so its push is missed and the
  // removal must be learned on reconnecting.
  await reconnect(async () => (await local.connect()).archiveWorkspace(workspaceId));
  await vi.waitFor(() => expect(callbacks.onWorkspaceRemoved).toHaveBeenCalledWith(workspaceId));
  expect((await cache.readDirectory(serverId)).workspaces.has(workspaceId)).toBe(false);

  // Nor does a host that tells its whole list anew say what has gone.
  await client.restoreWorkspace(workspaceId);
  await vi.waitFor(() => expect(session().workspaces.has(workspaceId)).toBe(true));
  markWorkspaceArchivePending({ serverId, workspaceId });
  next.removeWorkspace(workspaceId);
  await reconnect(async () => {
    await (await local.connect()).archiveWorkspace(workspaceId);
    // The cursor held here names the old generation, so the host cannot go on from it, and the
    // workspace's absence from the full list must count as its removal.
    Object.assign(world().workspaces.directory, { generation: randomUUID() });
  });
  await vi.waitFor(() => expect(callbacks.onWorkspaceRemoved).toHaveBeenCalledTimes(2));
  await client.restoreWorkspace(workspaceId);
  await vi.waitFor(() => expect(session().workspaces.has(workspaceId)).toBe(true));
});

test("a refresh that is cut off is made up for, and one that is not wanted for a moment goes on", async () => {
  await makeAgents(201);
  const sync = start();
  const token = {};
  /** Refreshes, and does something while the host is at the last page. */
  const interrupt = async (act: () => unknown) => {
    asked = [];
    // The first tells that the host has got the request for the last page, the second holds back
    // its answer until the act is done.
    const [reached, held] = [createDeferred(), createDeferred()];
    meddle = (message) => {
      if (message.type !== "fetch_agents_request" || !message.page?.cursor) return undefined;
      reached.resolve();
      return held.promise;
    };
    sync.setDemand(token, true);
    await reached.promise;
    // Reset before the act, so that a refresh which the act brings about is not held up as well.
    meddle = () => {};
    act();
    held.resolve();
    await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
  };

  await interrupt(() => local.daemon.sessions.drop());
  expect(callbacks.markAgentError).toHaveBeenCalledOnce();
  expect(callbacks.markAgentReady).toHaveBeenCalledAfter(callbacks.markAgentError);
  // Two pages for the refresh that was cut off and two for the one after it, which starts from the
  // beginning because the first never completed.
  expect(pages()).toBe(4);

  // The only token goes, so the host is no longer followed, and the changes made next have to be
  // fetched.
  sync.setDemand(token, false);
  await world().agents.delete(agentIds()[0]!);
  await makeAgents(201);
  // While a refresh runs, giving up the demand releases nothing, and asking again joins the
  // refresh under way.
  await interrupt(() => {
    sync.setDemand(token, false);
    sync.setDemand(token, true);
  });
  // As 201 agents took two pages, a page holds at most 200. The whole list is now 200 + 201 = 401
  // agents and would take at least three, so two pages mean that only the news was fetched, and
  // once.
  expect(pages()).toBe(2);
  await makeAgents(1);
  await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
});

test("an older host tells everything each time, and its projects through their workspaces", async () => {
  // Set before the new client connects, since the features are read from the server info that the
  // client holds.
  local.daemon.host.faults.withoutFeatures = ["directorySync", "projectList"];
  client = await local.connect();
  const [gone] = await makeAgents(2);
  const workspaceId = await makeWorkspace();
  await follow();
  const { projectId } = session().workspaces.get(workspaceId)!;
  expect([agentIds(), session().projects.has(projectId)]).toEqual([listedOnHost(), true]);
  // Without cursors the host does not name what has gone; the deleted agent must disappear because
  // the full list lacks it.
  await reconnect(() => world().agents.delete(gone!.id));
  await vi.waitFor(() => expect(agentIds()).toEqual(listedOnHost()));
});

test("an agent shows as archived at once, and as before when its host refuses", async () => {
  const [made] = await makeAgents(1);
  const { id: agentId } = made!;
  const sync = await follow();
  const directories = {
    archiveAgentSnapshot: (_host: string, ...archived: [string, string]) => sync.archiveAgent(...archived),
    restoreAgentSnapshot: (_host: string, _agentId: string, agent: AgentSnapshot) => void sync.acceptAgent(agent),
  };
  const before = session().agents.get(agentId);
  const list = { entries: [{ agent: { id: agentId } }] };
  // The row without a host counts as this host's and gets marked; the one of "other" has the same
  // agent id and must stay untouched.
  const history = { pages: [{ agents: [{ id: agentId }, { id: agentId, serverId: "other" }] }] };
  queryClient.setQueryData(["allAgents", serverId], list);
  queryClient.setQueryData(["allAgentHistory", serverId, "other"], history);
  const shown = () => ({
    isArchived: session().agents.get(agentId)?.archivedAt instanceof Date,
    isPending: isAgentArchiving({ queryClient, serverId, agentId }),
    list: queryClient.getQueryData(["allAgents", serverId]),
    history: queryClient.getQueryData(["allAgentHistory", serverId, "other"]),
  });
  const archivedRows = [
    { id: agentId, archivedAt: expect.any(Date) },
    { id: agentId, serverId: "other" },
  ];

  meddle = () => {
    throw new Error("Not now");
  };
  // Not awaited yet, so the check that follows sees what was written before the host could answer.
  const archiving = archiveAgent(directories, { serverId, agentId });
  const archived = { list: { entries: [] }, history: { pages: [{ agents: archivedRows }] } };
  expect(shown()).toEqual({ isArchived: true, isPending: true, ...archived });
  await expect(archiving).rejects.toThrow("Not now");
  expect(shown()).toEqual({ isArchived: false, isPending: false, list, history });
  expect(session().agents.get(agentId)).toEqual(before);
  // Pressed twice, it is archived already when the second one begins.
  await Promise.allSettled([1, 2].map(() => archiveAgent(directories, { serverId, agentId })));
  // Were the second press to put back the record it found, the agent would be left archived.
  expect(session().agents.get(agentId)).toEqual(before);

  meddle = () => {};
  await archiveAgent(directories, { serverId, agentId });
  // Leaves isArchived out: once the host's push has removed the agent, there is no record, and it
  // reads false.
  expect(shown()).toMatchObject({ isPending: false, ...archived });
  await vi.waitFor(() => expect(agentIds()).toEqual([]));

  // The answer is lost, but not the word that the agent is gone.
  const [other] = await makeAgents(1);
  await vi.waitFor(() => expect(agentIds()).toEqual([other!.id]));
  // The host archives the agent and only then fails the request, so the caller sees an error for
  // something that did happen.
  meddle = async () => {
    await other!.archive(new Date().toISOString());
    throw new Error("Lost");
  };
  await expect(archiveAgent(directories, { serverId, agentId: other!.id })).rejects.toThrow("Lost");
  // Undoing the failed call must not bring back an agent that the host has already reported gone.
  expect(agentIds()).toEqual([]);
});
