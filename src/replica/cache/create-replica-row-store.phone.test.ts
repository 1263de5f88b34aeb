/*
 * Follows cached data through a restart: one cache writes a directory and a timeline, then a
 * second one, built anew, restores them into the session store. No host takes part, so what the
 * assertions find in the session must have come from storage.
 */
import { expect, test, vi } from "vitest";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { DirectorySync, type DirectorySyncCallbacks } from "../directory/directory-sync";
import { createTimelineReplica } from "../timeline/timeline-replica";
import { createReplicaRowStore } from "./create-replica-row-store";
import { ReplicaCache } from "./replica-cache";

// The factory's result is shared by all importers in this test, so both caches meet the same
// memory store.
vi.mock("@/device/key-value-store", () => ({ keyValueStore: createMemoryStore() }));

const nothing = () => {};
const callbacks: DirectorySyncCallbacks = {
  onAgentStoppedRunning: nothing,
  onAgentRemoved: nothing,
  onWorkspaceRemoved: nothing,
  markAgentLoading: nothing,
  markAgentReady: nothing,
  markAgentError: nothing,
  markWorkspaces: nothing,
};

/**
 * Each call builds a new row store and cache, which stands for a new start of the app.
 */
function start() {
  const cache = new ReplicaCache(createReplicaRowStore());
  cache.setHosts(["host"]);
  return cache;
}

test("a phone still has yesterday's agents, workspaces and timelines when no host answers", async () => {
  const agent = normalizeAgentSnapshot(createAgentSnapshot({ id: "a", title: "Cook", workspaceId: "w" }), "host");
  const record = createTimelineRecord([{ type: "reasoning", text: "Soup" }]);
  const yesterday = start();
  yesterday.replaceDirectoryBaseline("host", {
    agents: new Map([["a", agent]]),
    workspaces: new Map([["w", createWorkspace()]]),
    projects: new Map([["p", createProject()]]),
  });
  yesterday.commitTimeline("host", "a", { agentId: "a", record, hasOlder: false });
  // Has to finish before the second cache starts, or that one could read before the rows are
  // written.
  await yesterday.flush();

  const storage = start();
  // The session comes first, since the restored agents, workspaces and projects are read back from
  // it below.
  sessionStore.getState().initializeSession("host", null);
  const directory = new DirectorySync("host", callbacks, storage);
  await directory.restoreCachedDirectory();
  // The timeline replica reaches the agent through the same DirectorySync that has just restored
  // the directory.
  const prepareAgent = (agentId: string) => directory.prepareAgentRoute(agentId);
  await createTimelineReplica({ serverId: "host", storage, prepareAgent }).prepare("a");
  const { agents, workspaces, projects, agentStreamTail } = sessionStore.getState().sessions.get("host")!;
  expect(agents.get("a")).toMatchObject({ title: "Cook" });
  expect([...workspaces.keys(), ...projects.keys()]).toEqual(["w", "p"]);
  // The record went in as an item of type "reasoning" and comes back as a stream entry of kind
  // "thought".
  expect(agentStreamTail.get("a")).toMatchObject([{ kind: "thought", text: "Soup", status: "ready" }]);
});
