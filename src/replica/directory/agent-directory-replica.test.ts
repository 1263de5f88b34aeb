/*
 * Checks how the replica sorts out late, repeated and partial news about agents, by driving it
 * with fake snapshots and reading the result from the session store. Two spies take the place of
 * the device's copy and of the notice that a turn has ended. The tests share one host and the
 * default snapshot id "a", so each starts from a fresh session and a replica with no history.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import type { DirectoryMutation } from "../cache/replica-cache";
import { AgentDirectoryReplica } from "./agent-directory-replica";

const host = "host";
const session = () => sessionStore.getState().sessions.get(host)!;
const onAgentStoppedRunning = vi.fn<(agentId: string) => void>();
const persist = vi.fn<(changes: DirectoryMutation[]) => void>();
let replica: AgentDirectoryReplica;

const upsert = (agent: Partial<AgentSnapshotPayload>) =>
  replica.applyDelta({ kind: "upsert", agent: createAgentSnapshot(agent) });
const remove = (agentId: string) => replica.applyDelta({ kind: "remove", agentId });
const agent = (fields: Partial<AgentSnapshotPayload> = {}) => normalizeAgentSnapshot(createAgentSnapshot(fields), host);
/**
 * An open turn; a later upsert without these fields counts as its end.
 */
const atWork = { status: "running" as const, activeTurn: { turnId: "t", startedAt: null } };
const permission = { id: "1", provider: "claude", name: "edit", kind: "tool" as const };

beforeEach(() => {
  const { clearSession, initializeSession } = sessionStore.getState();
  clearSession(host);
  initializeSession(host, null);
  vi.clearAllMocks();
  const departures = { isOpen: () => false, onAgentRemoved() {} };
  replica = new AgentDirectoryReplica(host, { ...departures, onAgentStoppedRunning }, persist);
});

// The last column says whether the late answer is taken. The first upsert brings the agent in and
// makes its lifecycle version 1, which the capture holds. Another upsert of a known agent leaves
// it at 1, so the answer passes; removal, archiving and an empty list each make it 2, so the
// answer is dropped.
test.each([
  ["an update", () => upsert({ title: "New" }), true],
  ["its removal", () => remove("a"), false],
  ["its archiving", () => replica.archive("a", "2026-01-02T00:00:00Z"), false],
  ["a list without it", () => replica.commitSnapshot([], []), false],
])("an answer about an agent that was asked for before %s", (_name, act, isTaken) => {
  upsert({});
  const capture = replica.capture("a");
  act();
  replica.submitTimelineAgent(capture, createAgentSnapshot({ title: "Late" }));
  expect(session().agents.get("a")?.title === "Late").toBe(isTaken);
});

test("the device's copy of an agent brings none back that the host no longer lists", () => {
  const capture = replica.capture("a");
  // The agent was never held, so its lifecycle version stays 0; it is the refresh count going from
  // 0 to 1 that makes the capture late.
  replica.commitSnapshot([], []);
  replica.commitCachedAgent(capture, agent());
  expect(session().agents.size).toBe(0);
  replica.commitCachedAgent(replica.capture("a"), agent());
  expect([session().agents.size, persist.mock.calls.flat(2)]).toEqual([1, []]);
});

test("an archiving that failed is taken back, unless the agent has moved on", () => {
  upsert(atWork);
  const before = session().agents.get("a")!;
  replica.archive("a", "2026-01-02T00:00:00Z");
  expect(session().agents.get("a")).toMatchObject({ turn: { phase: "idle" }, archivedAt: expect.any(Date) });
  // Archiving leaves updatedAt alone, so both records are of the same age, and a tie goes to the
  // incoming one.
  replica.accept(before);
  expect(session().agents.get("a")).toEqual(before);

  upsert({ updatedAt: "2026-01-03T00:00:00Z", title: "New" });
  expect(replica.accept(before).title).toBe("New");
});

test("an agent is reported when its turn ends, however that is learned", () => {
  const ways = [
    () => upsert({}),
    () => replica.applyTurnLiveness("a", { type: "stream_close", turnId: "t" }),
    () => replica.commitSnapshot([{ agent: createAgentSnapshot() }], []),
    () => replica.commitChanges([], [], [{ kind: "upsert", agent: createAgentSnapshot() }]),
  ];
  for (const [index, end] of ways.entries()) {
    upsert(atWork);
    end();
    // The second call finds the turn idle already and must not report it again.
    end();
    expect(onAgentStoppedRunning).toHaveBeenCalledTimes(index + 1);
  }
});

test("what a host tells anew leaves the rest as it is, permissions and other hosts' times too", () => {
  sessionStore.getState().setAgentLastActivityBatch(new Map([["elsewhere", new Date(1)]]));
  upsert({ pendingPermissions: [permission] });
  upsert({ id: "b", pendingPermissions: [permission] });
  const [waiting] = session().agents.values();
  persist.mockClear();

  // Agent "a" is neither fetched nor removed, so it must come through as the very same object.
  replica.commitChanges([{ agent: createAgentSnapshot({ id: "c" }) }], ["b"], []);
  expect([...session().agents.keys()]).toEqual(["a", "c"]);
  expect(session().agents.get("a")).toBe(waiting);
  expect([...session().pendingPermissions.keys()]).toEqual(["a:1"]);
  expect(persist.mock.calls.flat(2).map(({ type, id }) => `${type} ${id}`)).toEqual(["delete b", "upsert c"]);
  expect(sessionStore.getState().agentLastActivity.has("elsewhere")).toBe(true);

  const { agents, pendingPermissions } = session();
  upsert({ pendingPermissions: [permission] });
  expect([session().agents, session().pendingPermissions]).toEqual([agents, pendingPermissions]);
  // Equal content must keep the same map, so that readers comparing by identity see no change.
  expect(session().agents).toBe(agents);
});
