/*
 * Runs ReplicaCache over the SQLite row store and checks what it keeps, writes and gives back.
 * createCache makes the database, the store, spies on it and a first cache; a second cache from
 * start stands for a restart, since only the rows carry over and nothing held in memory does.
 * Reads and flushes write what is pending, while the delayed write waits until a test advances the
 * faked timer. Rows that the cache would not write itself are put into the store directly.
 */
import { openDatabaseAsync } from "expo-sqlite";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { shareConnection } from "@/device/database";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import type { CachedDirectory } from "./cached-directory";
import { ReplicaCache } from "./replica-cache";
import { createSqliteReplicaRowStore, type ReplicaRow } from "./row-store";

const time = "2026-01-01T00:00:00.000Z";
const cursor = (afterSeq: number) => ({ generation: "g", afterSeq });
/**
 * Normalized for "host" even when a test commits it elsewhere, so tests with other hosts compare
 * only titles or whether a row is there.
 */
const agent = (id: string, title = id) =>
  normalizeAgentSnapshot(createAgentSnapshot({ id, title, createdAt: time, updatedAt: time }), "host");
const change = (id: string, title = id) => ({ type: "upsert", kind: "agent", id, value: agent(id, title) }) as const;
/**
 * The agents cursor equals the number of ids: directory("a", "b") stands at 2, and directory()
 * still has a checkpoint, at 0.
 */
const directory = (...ids: string[]): CachedDirectory => ({
  agents: new Map(ids.map((id) => [id, agent(id)])),
  workspaces: new Map(),
  projects: new Map(),
  checkpoint: { agents: cursor(ids.length) },
});
const timeline = (agentId: string, text = "word") => {
  return { agentId, record: createTimelineRecord([{ type: "assistant_message", text }]), hasOlder: false };
};

/**
 * Gives each database a new name, so that no test finds the rows of another.
 */
let files = 0;

/** A cache over a database of its own, and what it does there. */
async function createCache({ maxBytes, hosts = ["host"] }: { maxBytes?: number; hosts?: string[] } = {}) {
  const database = shareConnection(await openDatabaseAsync(`cache-${(files += 1)}`));
  const store = createSqliteReplicaRowStore(database, 1);
  const calls = { open: vi.spyOn(store, "open"), apply: vi.spyOn(store, "apply") };
  const start = () => {
    const cache = new ReplicaCache(store, { maxBytes });
    // Has to come before any commit, since changes of a host that is not named are ignored.
    cache.setHosts(hosts);
    return cache;
  };
  // Goes past the cache, which neither checks these rows nor counts their sizes.
  const write = async (...upserts: ReplicaRow[]) => {
    await store.open();
    await store.apply({ deletedHosts: [], baselines: [], deletes: [], upserts });
  };
  return { cache: start(), start, store, calls, write };
}

const titles = async (cache: ReplicaCache, serverId = "host") =>
  [...(await cache.readDirectory(serverId)).agents.values()].map(({ title }) => title);

// Only the timers of the delayed write stand still. Everything else asynchronous runs on as usual.
beforeEach(() => vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("what is committed is there at once, and with the next start; unknown hosts are not asked about", async () => {
  const { cache, start, calls } = await createCache();
  cache.commitDirectoryMutations("other", [change("x")]);
  expect(await cache.readAgent("other", "x")).toBeUndefined();
  expect(calls.open).not.toHaveBeenCalled();

  cache.replaceDirectoryBaseline("host", directory("a", "b"));
  cache.commitDirectoryMutations("host", [change("c"), { type: "delete", kind: "agent", id: "a" }], {
    agents: cursor(9),
  });
  cache.commitTimeline("host", "c", timeline("c"));
  // No timer has run here. The read finds the agent pending, writes the whole batch and then
  // reads, which is why the next cache finds the rows too.
  expect(await cache.readAgent("host", "c")).toEqual({ ...agent("c"), projectPlacement: null });
  const next = start();
  expect(await next.readDirectory("host")).toMatchObject({ checkpoint: { agents: cursor(9) } });
  expect(await titles(next)).toEqual(["b", "c"]);
  expect(await next.readTimeline("host", "c")).toEqual(timeline("c"));
});

test("commits within a second are written together, each row once", async () => {
  const { cache, calls } = await createCache();
  const written = () => calls.apply.mock.calls.map(([{ upserts }]) => upserts.length);
  for (const title of ["1", "2", "3"]) cache.commitDirectoryMutations("host", [change("a", title)]);
  await vi.advanceTimersByTimeAsync(900);
  // The first commit started the timer and later ones do not restart it, so b still joins the
  // write at 1000 ms: a and b, 2 rows.
  cache.commitDirectoryMutations("host", [change("b")]);
  await vi.advanceTimersByTimeAsync(100);
  // The timer only sets the write going. This flush takes its turn in the same queue, so the write
  // is over before anything is counted.
  await cache.flush();
  cache.commitDirectoryMutations("host", [change("a")]);
  await vi.advanceTimersByTimeAsync(999);
  expect(written()).toEqual([2]);
  await vi.advanceTimersByTimeAsync(1);
  await cache.flush();
  expect(written()).toEqual([2, 1]);
});

test("a busy agent holds nobody up who reads, and reading beside it writes nothing", async () => {
  const { cache, store, calls } = await createCache();
  cache.commitTimeline("host", "quiet", timeline("quiet"));
  await cache.flush();
  calls.apply.mockClear();
  // Taken before the spy is set, so that the mock reaches the real read also when it is replaced
  // the second time.
  const read = store.read;
  const readsWhile = async (busyId: string) => {
    let reads = 0;
    vi.spyOn(store, "read").mockImplementation((...query) => {
      reads += 1;
      cache.commitTimeline("host", busyId, timeline(busyId, `word ${reads}`));
      return read(...query);
    });
    expect(await cache.readTimeline("host", "quiet")).toBeDefined();
    return reads;
  };
  // The busy timeline is pending after the first look, but the query is not about it, so the cache
  // neither looks again nor writes.
  expect(await readsWhile("busy")).toBe(1);
  expect(calls.apply).not.toHaveBeenCalled();
  // Here each look changes the very row that is read. The second look writes the first change and
  // is the last, though another is pending by then.
  expect(await readsWhile("quiet")).toBe(2);
});

test("an invalid row goes with the cursor of its list, the others stay", async () => {
  const { cache, store, write } = await createCache();
  cache.replaceDirectoryBaseline("host", {
    ...directory("a", "b"),
    checkpoint: { agents: cursor(1), projects: cursor(2) },
  });
  cache.commitTimeline("host", "a", timeline("a"));
  await cache.flush();
  // The second agent row is b, the one that readAgent asks for below.
  const [, row] = await store.read("host", ["agent"]);
  const extra = JSON.stringify({ ...JSON.parse(row!.payload), extra: 1 });
  const invalid = { ...row!, payload: extra };
  // Both ways end in the same cleanup, since readAgent calls readDirectory once b does not parse.
  // The first round deletes the row, so each round has to put it back.
  for (const read of [() => cache.readDirectory("host"), () => cache.readAgent("host", "b")]) {
    await write(invalid);
    await read();
    expect(await cache.readDirectory("host")).toMatchObject({ checkpoint: { projects: cursor(2) } });
    expect(await titles(cache)).toEqual(["a"]);
  }
  expect(await store.read("host", ["agent"])).toHaveLength(1);
  // This is not even JSON. A broken timeline marks only its own row for deletion and leaves the
  // checkpoint alone.
  await write({ serverId: "host", kind: "timeline", id: "a", payload: "{" });
  expect(await cache.readTimeline("host", "a")).toBeUndefined();
  await cache.flush();
  expect(await store.read("host", ["timeline"])).toEqual([]);
});

test("a baseline takes the place of all but the timelines, pending changes too", async () => {
  const { cache } = await createCache();
  cache.replaceDirectoryBaseline("host", directory("a", "b"));
  cache.commitTimeline("host", "a", timeline("a"));
  await cache.flush();
  cache.commitDirectoryMutations("host", [change("d")]);
  // By now a and b are stored and d is pending. All three have to go, and so does the stored
  // cursor, although the new baseline brings none.
  cache.replaceDirectoryBaseline("host", { ...directory("c"), checkpoint: undefined });
  const left = await cache.readDirectory("host");
  expect([[...left.agents.keys()], left.checkpoint]).toEqual([["c"], undefined]);
  expect(await cache.readTimeline("host", "a")).toBeDefined();
});

test("the timelines opened longest ago make room, of whichever host, also after a restart", async () => {
  const { cache, start } = await createCache({ maxBytes: 32_000, hosts: ["away", "home"] });
  // A timeline takes a little over 10,000 bytes, so three fit into 32,000 beside the agent of
  // "away", and a fourth does not.
  const text = "x".repeat(10_000);
  const fill = async (written: ReplicaCache, serverId: string, id: string) => {
    written.commitTimeline(serverId, id, timeline(id, text));
    await written.flush();
  };
  cache.replaceDirectoryBaseline("away", directory("a"));
  for (const id of ["1", "2"]) await fill(cache, "home", id);
  await fill(cache, "away", "a");
  // Written anew, 1 moves to the end: home 2, away a, home 1. Then 3 pushes out home 2, and 4
  // pushes out away a.
  await fill(cache, "home", "1");
  const next = start();
  for (const id of ["3", "4"]) await fill(next, "home", id);
  const left = await Promise.all(["1", "2", "3", "4"].map((id) => next.readTimeline("home", id)));
  expect(left.map(Boolean)).toEqual([true, false, true, true]);
  expect(await next.readTimeline("away", "a")).toBeUndefined();
  // This agent was written before the timelines that stayed, but timelines go first whatever their
  // age.
  expect(await titles(next, "away")).toEqual(["a"]);
});

test("then the host written longest ago makes room, and takes changes again with its next baseline", async () => {
  const { cache } = await createCache({ maxBytes: 25_000, hosts: ["a", "b", "c"] });
  for (const id of ["b", "a", "c"]) {
    // Each agent takes over 10,000 bytes, so two fit into 25,000. Writing c goes beyond that, and
    // with no timelines to drop, the whole of b goes, having been written first.
    cache.commitDirectoryMutations(id, [{ ...change("x"), value: { ...agent("x"), cwd: id.repeat(10_000) } }]);
    await cache.flush();
  }
  const found = await Promise.all(["a", "b", "c"].map((id) => cache.readAgent(id, "x")));
  expect(found.map(Boolean)).toEqual([true, false, true]);
  // Beside this cursor, a single change would pass for the whole list, so an evicted host takes
  // neither.
  cache.commitDirectoryMutations("b", [change("lost")], { agents: cursor(5) });
  expect(await cache.readDirectory("b")).toMatchObject({ agents: new Map() });
  cache.replaceDirectoryBaseline("b", directory());
  cache.commitDirectoryMutations("b", [change("kept")]);
  expect(await titles(cache, "b")).toEqual(["kept"]);
});

test("a host keeps its rows under a new id, and loses them when it goes", async () => {
  const { cache, start, store } = await createCache({ hosts: ["old", "new"] });
  cache.commitDirectoryMutations("old", [change("a", "old")]);
  cache.commitDirectoryMutations("new", [change("a", "new"), change("b", "new")]);
  await cache.flush();
  cache.commitDirectoryMutations("old", [change("c", "old")]);
  cache.reconcileServerId("old", "new");
  // Both hosts have a, and the one from "old" wins. Only "new" had b, and c was still pending when
  // the id changed.
  expect(await titles(cache, "new")).toEqual(["old", "new", "old"]);
  expect(await titles(cache, "old")).toEqual([]);

  cache.setHosts(["other"]);
  cache.setHosts(["new"]);
  expect(await titles(cache, "new")).toEqual([]);
  // One that was removed while the app could not tell the database goes with the next start.
  await store.apply({
    deletedHosts: [],
    baselines: [],
    deletes: [],
    upserts: [{ serverId: "gone", kind: "agent", id: "1", payload: "" }],
  });
  const next = start();
  // Unknown hosts are looked for when the sizes are first read. A flush with nothing pending ends
  // before that, so something has to be committed.
  next.commitTimeline("new", "1", timeline("1"));
  await next.flush();
  expect(await store.read("gone", ["agent"])).toEqual([]);
});

test("what could not be written is tried again, less and less often, and the newer change wins", async () => {
  const log = vi.spyOn(console, "warn").mockReturnValue();
  const { cache, calls } = await createCache();
  cache.replaceDirectoryBaseline("host", directory("a"));
  await cache.flush();
  // The commit during the attempt sets a timer with the delay from before the failure. The cache
  // has to cancel it, or the next attempt would come too early.
  calls.open.mockImplementation(async () => {
    cache.commitTimeline("host", "busy", timeline("busy"));
    throw new Error("no space");
  });
  cache.commitDirectoryMutations("host", [change("a", "first"), change("b", "first")]);
  calls.open.mockClear();
  // The waits are 1, 2, 4, 8 and 16 seconds. The next is 32, which ends at 63 and so outside this
  // minute.
  await vi.advanceTimersByTimeAsync(60_000);
  // After 1, 3, 7, 15 and 31 seconds.
  expect([calls.open.mock.calls.length, log.mock.calls.length]).toEqual([5, 1]);
  cache.commitDirectoryMutations("host", [change("b", "second")]);
  // Rather nothing than rows that miss what is known.
  expect(await titles(cache)).toEqual([]);
  calls.open.mockRestore();
  // The read writes without waiting for the timer. Title "first" comes from the batch that failed,
  // and "second" has replaced the older change of b.
  expect(await titles(cache)).toEqual(["first", "second"]);
});

test("a record that cannot be kept does not take the others along", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const { cache } = await createCache();
  // JSON.stringify throws for a bigint, and serializeBatch catches that for this row alone.
  const plugin = { type: "plugin", id: "1", pluginId: "p", kind: "k", version: 1, data: 1n } as const;
  cache.commitTimeline("host", "a", { ...timeline("a"), record: createTimelineRecord([plugin]) });
  cache.commitDirectoryMutations("host", [change("a")]);
  await cache.flush();
  expect([await titles(cache), await cache.readTimeline("host", "a")]).toEqual([["a"], undefined]);
  // The timeline is left out of the batch and not put back, so the reads after the flush do not
  // try it again.
  expect(log).toHaveBeenCalledOnce();
});
