/*
 * Runs the timeline replica against the app's one session store and a fake storage, then looks at
 * what each of them holds. The session "s" is emptied and set up anew before each test, since the
 * store outlives a single test. The fake read can run a callback before it answers, which lets a
 * test put a record into the session while a load is under way.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { ReplicaCache } from "@/replica/cache/replica-cache";
import { sessionStore } from "@/session/session-store";
import { selectAgentTimelineState } from "@/session/session-selectors";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import { createTimelineReplica } from "./timeline-replica";

const { initializeSession, clearSession, changeAgentTimeline } = sessionStore.getState();
const say = (text: string) => createTimelineRecord([{ type: "assistant_message", text }]);
const hold = (text: string) => changeAgentTimeline("s", "a", { record: say(text), submissions: [] });

beforeEach(() => {
  clearSession("s");
  initializeSession("s", null);
});

/**
 * `whileReading` runs inside the read, so after the replica's first look for a held record and
 * before its second.
 */
function keep(whileReading = () => {}) {
  const readTimeline = vi.fn<ReplicaCache["readTimeline"]>(async () => {
    whileReading();
    return { agentId: "a", record: say("kept"), hasOlder: true };
  });
  const storage = { readTimeline, commitTimeline: vi.fn<ReplicaCache["commitTimeline"]>() };
  return { storage, replica: createTimelineReplica({ serverId: "s", storage, prepareAgent: async () => {} }) };
}

const nothing = () => {};
test.each([
  ["fills an empty timeline", nothing, nothing, "kept"],
  ["leaves what is there", () => hold("held"), nothing, "held"],
  ["leaves what has come meanwhile", nothing, () => hold("new"), "new"],
])("the device's copy %s", async (_name, before, meanwhile, expected) => {
  before();
  await keep(meanwhile).replica.prepare("a");
  expect(selectAgentTimelineState(sessionStore.getState().sessions.get("s"), "a")).toMatchObject({
    status: "painted",
    items: [{ text: expected }],
  });
});

test("reads once for all who wait, and keeps what the timeline has become", async () => {
  const { replica, storage } = keep();
  // The session has no record for "a" yet, so there is nothing to write.
  replica.timelineUpdated("a");
  expect(storage.commitTimeline).not.toHaveBeenCalled();
  // Both calls come before either load can finish, so the second has to join the first.
  await Promise.all([replica.prepare("a"), replica.prepare("a")]);
  expect(storage.readTimeline).toHaveBeenCalledTimes(1);
  // Opened now, and so kept the longest, also while the host is away.
  expect(storage.commitTimeline).toHaveBeenCalledTimes(1);
  const record = say("new");
  changeAgentTimeline("s", "a", { record, submissions: [] });
  replica.timelineUpdated("a");
  // `hasOlder` is still true although the change above gave no `older`: the load had set it from
  // the stored copy.
  expect(storage.commitTimeline).toHaveBeenCalledWith("s", "a", { agentId: "a", record, hasOlder: true });
});
