import { beforeEach, expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../tests/fakes/agent-snapshot.ts";
import { WorkspaceDescriptorPayloadSchema } from "../protocol/workspace-records.ts";
import { normalizeAgentSnapshot } from "./agent-snapshot.ts";
import { createSessionStore, type SessionStore } from "./session-store.ts";
import { selectAgentTimelineState } from "./session-selectors.ts";
import type { StreamItem, UserMessageItem } from "./timeline/stream-item.ts";
import { normalizeWorkspaceDescriptor } from "./workspace-descriptors.ts";

const host = "host";
const agentId = "agent";
let store: SessionStore;
const session = () => store.getState().sessions[host]!;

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

function prompt(clientMessageId: string): UserMessageItem {
  return { kind: "user_message", id: clientMessageId, clientMessageId, text: "Go", timestamp: new Date(0) };
}

/** Whether an action tells anybody. */
function changes(act: (actions: ReturnType<SessionStore["getState"]>) => void): boolean {
  const listener = vi.fn<() => void>();
  const stop = store.subscribe(listener);
  act(store.getState());
  stop();
  return listener.mock.calls.length > 0;
}

beforeEach(() => {
  store = createSessionStore();
  store.getState().initializeSession(host, null);
});

test("what says nothing new changes nothing, and what did not change stays the same object", () => {
  const { setWorkspaces, mergeWorkspaces, updateSessionServerInfo } = store.getState();
  setWorkspaces(host, new Map([workspace("a"), workspace("b")].map((it) => [it.id, it])));
  const before = session().workspaces;
  const info = { serverId: host, hostname: " ", version: "1", capabilities: { voice: undefined }, features: {} };
  updateSessionServerInfo(host, info);
  expect(session().serverInfo?.hostname).toBeNull();

  expect(changes(() => setWorkspaces(host, new Map([...before.keys()].map((id) => [id, workspace(id)]))))).toBe(false);
  expect(changes(() => mergeWorkspaces(host, [workspace("b")]))).toBe(false);
  expect(changes(() => updateSessionServerInfo(host, info))).toBe(false);
  expect(changes((actions) => actions.setAgentStreamState(host, agentId, { head: [], taskSnapshot: [] }))).toBe(false);
  expect(changes((actions) => actions.removeWorkspace(host, "unknown"))).toBe(false);
  expect(changes((actions) => actions.setIsPlayingAudio("another host", true))).toBe(false);

  setWorkspaces(host, new Map([workspace("b"), workspace("a", "renamed")].map((it) => [it.id, it])));
  expect([...session().workspaces.keys()]).toEqual(["b", "a"]);
  expect(session().workspaces.get("b")).toBe(before.get("b"));
});

test("a sent message is on screen at once, and leaves only when it did not arrive", () => {
  const actions = store.getState();
  expect(() => actions.beginAgentMessageSubmission(host, agentId, { ...prompt("x"), clientMessageId: "" })).toThrow(
    "Beginning a message submission requires client identity",
  );
  for (const id of ["lost", "taken", "shown"]) actions.beginAgentMessageSubmission(host, agentId, prompt(id));
  actions.acceptAgentMessageSubmission(host, agentId, "taken");
  actions.setAgentStreamState(host, agentId, { acknowledgedClientMessageIds: ["shown"] });

  const outcomes = ["lost", "taken", "shown"].map((id) => actions.rejectAgentMessageSubmission(host, agentId, id));
  expect(outcomes).toEqual(["rejected", "accepted", "unknown"]);
  expect(
    session()
      .agentStreamTail.get(agentId)
      ?.map(({ id }) => id),
  ).toEqual(["taken", "shown"]);
  expect(session().messageSubmissions.size).toBe(0);
});

test("a page of the daemon's own makes a timeline synced, and its last task list counts even when empty", () => {
  const todo = (id: string, items: { text: string; completed: boolean }[]): StreamItem => ({
    kind: "todo_list",
    id,
    provider: "claude",
    items,
    activity: { type: "created", count: items.length },
    timestamp: new Date(0),
  });
  const page = {
    items: [todo("1", [{ text: "Read", completed: false }])],
    head: [],
    range: { epoch: "e", startSeq: 1, endSeq: 9 },
    older: "available" as const,
    newer: false,
    synchronized: true,
    acknowledgedClientMessageIds: [],
  };
  const { applyAgentTimelineResponseState } = store.getState();
  applyAgentTimelineResponseState(host, agentId, page);
  expect(session().agentTasks.get(agentId)).toHaveLength(1);

  const next = { ...page, head: [todo("2", [])], older: "unchanged" as const, synchronized: false };
  applyAgentTimelineResponseState(host, agentId, next);
  expect(session().agentTasks.has(agentId)).toBe(false);
  expect(selectAgentTimelineState(session(), agentId)).toMatchObject({ status: "synced", older: "available" });
});

test("a workspace counts as failed only while it is still being restored", () => {
  const { setWorkspaceRestoreStatus, mergeWorkspaces } = store.getState();
  setWorkspaceRestoreStatus(host, "w", "failed");
  expect(session().restoringWorkspaces.has("w")).toBe(false);
  setWorkspaceRestoreStatus(host, "w", "restoring");
  mergeWorkspaces(host, [workspace("w")]);
  setWorkspaceRestoreStatus(host, "w", "failed");
  expect(session().restoringWorkspaces.has("w")).toBe(false);
});

test("agents' last activity is gathered, never goes back, and leaves with their host", () => {
  vi.useFakeTimers();
  const agent = normalizeAgentSnapshot(createAgentSnapshot({ id: agentId }), host);
  const { setAgents, setAgentLastActivity, clearSession } = store.getState();
  setAgents(host, new Map([[agentId, agent]]));
  const reports = changes(() => {
    for (const time of [3, 5, 4]) setAgentLastActivity(agentId, new Date(time));
    setAgentLastActivity("elsewhere", new Date(1));
  });
  expect(reports).toBe(false);
  vi.runAllTimers();
  expect(store.getState().agentLastActivity.get(agentId)).toEqual(new Date(5));

  setAgentLastActivity(agentId, new Date(9));
  clearSession(host);
  vi.runAllTimers();
  expect([...store.getState().agentLastActivity.keys()]).toEqual(["elsewhere"]);
  vi.useRealTimers();
});
