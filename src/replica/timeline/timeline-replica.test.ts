import { beforeEach, expect, test, vi } from "vitest";
import type { ReplicaCache } from "@/replica/cache/replica-cache";
import type { StoredTimeline } from "@/replica/cache/stored-timeline";
import { sessionStore } from "@/session/session-store";
import { selectAgentTimelineState } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { createTimelineReplica } from "./timeline-replica";

const { initializeSession, clearSession, setAgentStreamTail, setAgentStreamHead, applyAgentTimelineResponseState } =
  sessionStore.getState();
const range = { epoch: "e", startSeq: 1, endSeq: 2 };

beforeEach(() => {
  clearSession("s");
  initializeSession("s", null);
});

function say(text: string, seq: number): StreamItem {
  return { kind: "assistant_message", id: text, text, timestamp: new Date(0), timelineCursor: { epoch: "e", seq } };
}

function synchronize(items: StreamItem[]): void {
  const page = { older: "available" as const, newer: false, synchronized: true, acknowledgedClientMessageIds: [] };
  applyAgentTimelineResponseState("s", "a", { items, head: [], range: { ...range, endSeq: 9 }, ...page });
}

function keep(stored: Partial<StoredTimeline>, whileReading = () => {}) {
  const row = { agentId: "a", items: [say("one", 1), say("two", 2)], range: null, hasOlder: false, ...stored };
  const readTimeline = vi.fn<ReplicaCache["readTimeline"]>(async () => {
    whileReading();
    return row;
  });
  const storage = { readTimeline, commitTimeline: vi.fn<ReplicaCache["commitTimeline"]>() };
  return { storage, replica: createTimelineReplica({ serverId: "s", storage, prepareAgent: async () => {} }) };
}

function read(): string {
  const session = sessionStore.getState().sessions["s"]!;
  const items = [...(session.agentStreamTail.get("a") ?? []), ...(session.agentStreamHead.get("a") ?? [])];
  return `${selectAgentTimelineState(session, "a").status}: ${items.map(({ id }) => id).join(" ")}`;
}

const paint = () => setAgentStreamTail("s", new Map([["a", [say("held", 3)]]]));
const synced = () => synchronize([say("new", 9)]);
test.each([
  ["fills an empty timeline, with nothing to go on from", {}, () => {}, () => {}, "painted: one two", undefined],
  ["without a range leaves what is there", {}, paint, () => {}, "painted: held", undefined],
  ["without a range leaves what has come meanwhile", {}, () => {}, paint, "painted: held", undefined],
  ["with a range comes before what is newer", { range }, paint, () => {}, "painted: one two held", range],
  ["is no match for the host's own word", { range }, () => {}, synced, "synced: new", undefined],
])("the device's copy %s", async (_name, stored, before, meanwhile, expected, goesOnFrom) => {
  before();
  const { replica } = keep(stored, meanwhile);
  await replica.prepare("a");
  expect(read()).toBe(expected);
  expect(replica.readRange("a")).toEqual(goesOnFrom);
});

test("reads once for all who wait, and keeps what the timeline has become", async () => {
  const { replica, storage } = keep({ range });
  replica.timelineUpdated("a");
  expect(storage.commitTimeline).not.toHaveBeenCalled();
  await Promise.all([replica.prepare("a"), replica.prepare("a")]);
  expect(storage.readTimeline).toHaveBeenCalledTimes(1);

  const [settled, streaming] = [say("new", 8), say("newer", 9)];
  synchronize([settled]);
  setAgentStreamHead("s", new Map([["a", [streaming]]]));
  replica.timelineUpdated("a");
  expect(replica.readRange("a")).toBeUndefined();
  const kept = { agentId: "a", items: [settled], head: [streaming], range: { ...range, endSeq: 9 }, hasOlder: true };
  expect(storage.commitTimeline).toHaveBeenCalledWith("s", "a", kept);
});
