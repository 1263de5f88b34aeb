/*
 * Drives a session store through its actions and checks what a reader of it would then see. Each
 * test gets its own store with one host, and takes agent snapshots and timeline records from
 * fakes. Much of the checking is by object identity, because a replaced object is how the store
 * tells that something changed.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../tests/fakes/agent-snapshot.ts";
import { createTimelineRecord } from "../../tests/fakes/timeline-record.ts";
import type { AgentTimelineItem } from "../protocol/timeline-items.ts";
import { WorkspaceDescriptorPayloadSchema } from "../protocol/workspace-records.ts";
import { normalizeAgentSnapshot } from "./agent-snapshot.ts";
import { createSessionStore, type SessionStore } from "./session-store.ts";
import { selectAgentTimelineState } from "./session-selectors.ts";
import { processAgentStreamEvents } from "./timeline/live-events.ts";
import type { UserMessageItem } from "./timeline/stream-item.ts";
import { normalizeProjectDescriptor, normalizeWorkspaceDescriptor } from "./workspace-descriptors.ts";

const host = "host";
const agentId = "agent";
let store: SessionStore;
/**
 * Looks the session up anew at each call, since an update replaces it and one held from before
 * keeps its old values. The `!` relies on `beforeEach` having added the host.
 */
const session = () => store.getState().sessions.get(host)!;

/**
 * Builds a new object at each call, so that two with the same arguments are equal but not
 * identical, which tells a kept object from a replaced one.
 */
function workspace(id: string, name = id) {
  return normalizeWorkspaceDescriptor(
    WorkspaceDescriptorPayloadSchema.parse({
      id,
      name,
      projectId: "p",
      projectDisplayName: "P",
      projectRootPath: "/p",
      projectKind: "git",
      workspaceKind: "checkout",
      status: "done",
      statusEnteredAt: "2026-01-02T03:04:05.000Z",
      activityAt: null,
    }),
  );
}

function project() {
  const names = { projectId: "p", projectDisplayName: "P", projectRootPath: "/p" };
  return normalizeProjectDescriptor({ ...names, projectKind: "git" });
}

function prompt(clientMessageId: string): UserMessageItem {
  return { kind: "user_message", id: clientMessageId, clientMessageId, text: "Go", timestamp: new Date(0) };
}

beforeEach(() => {
  store = createSessionStore();
  store.getState().initializeSession(host, null);
});

test("what says nothing new changes nothing, whatever it is about", () => {
  const actions = store.getState();
  const byId = (...ids: string[]) => new Map(ids.map((id) => [id, workspace(id)]));
  const agent = () => normalizeAgentSnapshot(createAgentSnapshot({ id: agentId }), host);
  const held = {
    record: createTimelineRecord([{ type: "user_message", text: "x" }]),
    submissions: [],
    synchronized: true,
  };
  const again = {
    host: () => actions.initializeSession(host, null, 7),
    client: () => actions.updateSessionClient(host, null),
    info: () => actions.updateSessionServerInfo(host, { serverId: host, hostname: " ", version: "1", features: {} }),
    workspaces: () => actions.setWorkspaces(host, byId("a", "b")),
    projects: () => actions.setProjects(host, [project()]),
    timeline: () => actions.changeAgentTimeline(host, agentId, held),
    activity: () => actions.setAgentLastActivityBatch(new Map([[agentId, new Date(5)]])),
  };
  // These must change nothing even the first time, so they are left out of the first round below,
  // which only gives the store what `again` then repeats.
  const idle = {
    "unknown submission": () => actions.acceptAgentMessageSubmission(host, agentId, "unknown"),
    "same map": () => actions.setAgents(host, (agents) => agents),
    "another host": () => actions.setIsPlayingAudio("another host", true),
  };
  for (const act of Object.values(again)) act();
  actions.setAgents(host, new Map([[agentId, { ...agent(), workspaceId: "a" }]]));

  // Compares whole states by identity, so that a new but equal state counts as a change too.
  const changing = Object.entries({ ...again, ...idle }).filter(([, act]) => {
    const before = store.getState();
    act();
    return store.getState() !== before;
  });
  expect(changing.map(([name]) => name)).toEqual([]);

  const { workspaces, workspaceAgentActivity } = session();
  // A title plays no part in the activity derived by workspace, so that map must stay the same
  // object although the agent was replaced.
  actions.setAgents(host, new Map([[agentId, { ...agent(), workspaceId: "a", title: "Renamed" }]]));
  expect(session().workspaceAgentActivity).toBe(workspaceAgentActivity);
  // Puts b before a and renames a: the store must take over the new order, yet keep its own object
  // for b, which is equal.
  actions.setWorkspaces(host, new Map([...byId("b"), ["a", workspace("a", "Renamed")]]));
  expect([...session().workspaces.keys()]).toEqual(["b", "a"]);
  expect(session().workspaces.get("b")).toBe(workspaces.get("b"));
  expect(session().serverInfo).toEqual({ serverId: host, hostname: null, version: "1", features: {} });
});

test("a sent message is on screen at once, and leaves only when it did not arrive", () => {
  const actions = store.getState();
  expect(() => actions.beginAgentMessageSubmission(host, agentId, { ...prompt("x"), clientMessageId: "" })).toThrow(
    "Beginning a message submission requires client identity",
  );
  // Three fates: "lost" is only begun, "taken" is accepted but has no echo, and "shown" gets its
  // echo below.
  for (const id of ["lost", "taken", "shown"]) actions.beginAgentMessageSubmission(host, agentId, prompt(id));
  actions.acceptAgentMessageSubmission(host, agentId, "taken");
  const echo = {
    event: {
      type: "timeline",
      provider: "claude",
      item: { type: "user_message", text: "", clientMessageId: "shown" },
    } as const,
    seq: 1,
    epoch: "e",
    timestamp: new Date(0),
  };
  const submissions = session().messageSubmissions.get(agentId)!;
  actions.changeAgentTimeline(
    host,
    agentId,
    processAgentStreamEvents({ record: createTimelineRecord([]), submissions }, [echo]),
  );

  // "shown" stopped being a submission when its echo came into the record, hence "unknown". It
  // stands in the tail, while "taken" survives its rejection and waits in the head.
  const outcomes = ["lost", "taken", "shown"].map((id) => actions.rejectAgentMessageSubmission(host, agentId, id));
  expect(outcomes).toEqual(["rejected", "accepted", "unknown"]);
  const { agentStreamTail, agentStreamHead } = session();
  expect([agentStreamTail, agentStreamHead].map((lane) => lane.get(agentId)?.map(({ id }) => id))).toEqual([
    ["shown"],
    ["taken"],
  ]);
});

test("a page of the daemon's own makes a timeline synced, and its last task list counts even when empty", () => {
  const { changeAgentTimeline } = store.getState();
  const list: AgentTimelineItem = { type: "todo", items: [{ text: "Read", completed: false }] };
  const page = {
    record: createTimelineRecord([list]),
    submissions: [],
    older: "available" as const,
    synchronized: true,
  };
  changeAgentTimeline(host, agentId, page);
  expect(session().agentTasks.get(agentId)).toHaveLength(1);

  // The last list is empty and overrides the earlier one with "Read", so the agent's entry goes.
  // This change leaves out `older` and `synchronized`, so both stay as the page set them.
  changeAgentTimeline(host, agentId, {
    record: createTimelineRecord([list, { type: "todo", items: [] }]),
    submissions: [],
  });
  expect(session().agentTasks.has(agentId)).toBe(false);
  expect(selectAgentTimelineState(session(), agentId)).toMatchObject({ status: "synced", older: "available" });
});

test("agents' last activity is gathered, never goes back, and leaves with their host", () => {
  vi.useFakeTimers();
  const agent = normalizeAgentSnapshot(createAgentSnapshot({ id: agentId }), host);
  const { setAgents, setAgentLastActivity, clearSession } = store.getState();
  setAgents(host, new Map([[agentId, agent]]));
  // Subscribes after `setAgents`, so that only the gathered activity is counted.
  const changed = vi.fn<() => void>();
  store.subscribe(changed);
  // 3, 5 and 4 arrive before the timers run and end in one write with 5, the latest time and not
  // the last one given. "elsewhere" belongs to no host here and shares that write.
  for (const time of [3, 5, 4]) setAgentLastActivity(agentId, new Date(time));
  setAgentLastActivity("elsewhere", new Date(1));
  vi.runAllTimers();
  expect(changed).toHaveBeenCalledTimes(1);
  expect(store.getState().agentLastActivity.get(agentId)).toEqual(new Date(5));

  // 9 is still waiting when its host goes; running the timers afterwards must not bring the agent
  // back.
  setAgentLastActivity(agentId, new Date(9));
  clearSession(host);
  vi.runAllTimers();
  expect([...store.getState().agentLastActivity.keys()]).toEqual(["elsewhere"]);
  vi.useRealTimers();
});
