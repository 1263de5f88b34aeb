/*
 * Checks how workspaces are derived for a daemon that announces no features and so gets a
 * `LegacyWorkspaces` on its connection. The fake line answers with agents and their project
 * placement, and the tests look at the workspaces that the client makes of them. Later agent
 * messages then show which changes are told, and that agents get a workspace id before listeners
 * see them.
 */
import { expect, test } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot.ts";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { AgentSnapshotPayload } from "../../protocol/agent-records.ts";

// A daemon that has no workspaces, only agents in directories.

const checkout = {
  cwd: "/w",
  isGit: false,
  currentBranch: null,
  remoteUrl: null,
  isRuvakOwnedWorktree: false,
  mainRepoRoot: null,
};
const project = { projectKey: "p", projectName: "Project", checkout };
/**
 * Pairs an agent with its placement. An agent without overrides runs in `/w`, and tests rely on
 * that to put several into one workspace.
 */
const entry = (agent: Partial<AgentSnapshotPayload>, placement: object = project) => ({
  agent: createAgentSnapshot(agent),
  project: placement,
});
const page = (entries: object[]) => ({ entries, pageInfo: { nextCursor: null, prevCursor: null, hasMore: false } });

test("workspaces are read off the agents that are asked for in their place", async () => {
  const { client, line } = createConnectedClient({}, {});
  // The trailing slash is dropped from the id, so this agent falls into `/w` together with the
  // default one.
  const running = { id: "b", cwd: "/w/", status: "running", updatedAt: "b" } as const;
  const waiting = { id: "c", requiresAttention: true, attentionReason: "permission", updatedAt: "c" } as const;
  line.answer("fetch_agents_response", page([entry({}), entry(running), entry(waiting), entry({ id: "d", cwd: "/" })]));
  // The filter is not part of the agents request expected below, while the page limit is passed
  // on.
  const { entries, emptyProjects } = await client.fetchWorkspaces({ filter: { query: "x" }, page: { limit: 5 } });
  expect(line.sent()).toEqual([
    {
      type: "fetch_agents_request",
      requestId: expect.any(String),
      scope: "active",
      sort: [{ key: "updated_at", direction: "desc" }],
      page: { limit: 5 },
    },
  ]);
  expect(emptyProjects).toEqual([]);
  // Three of the four agents share `/w`. The one waiting for a permission is the most pressing, so
  // both the status and the activity `c` come from it. For `/` nothing follows the last slash,
  // hence the empty name.
  expect(entries).toMatchObject([
    { id: "/w", status: "needs_input", activityAt: "c", projectKind: "non_git", workspaceKind: "directory" },
    { id: "/", status: "done", name: "" },
  ]);
});

// The rows follow the fallbacks for the name: a trimmed workspace name, the last part of the
// directory when that name is blank and there is no branch, the branch, and again the directory
// when the branch is `HEAD`. The last two also show the root path, which is the main repository's
// if there is one and otherwise the checkout's own directory.
test.each([
  [{ workspaceName: " Mine " }, "C:\\work\\repo\\", { id: "C:/work/repo", name: "Mine" }],
  [{ workspaceName: " " }, "C:\\work\\repo\\", { name: "repo", gitRuntime: null }],
  [
    { checkout: { ...checkout, isGit: true, currentBranch: "main" } },
    "/w",
    { name: "main", workspaceKind: "checkout", projectRootPath: "/w", gitRuntime: { currentBranch: "main" } },
  ],
  [
    {
      checkout: { ...checkout, isGit: true, currentBranch: "HEAD", isRuvakOwnedWorktree: true, mainRepoRoot: "/main" },
    },
    "/w/x",
    { name: "x", workspaceKind: "worktree", projectRootPath: "/main" },
  ],
])("a workspace takes its name and kind from where its agent is: %o", async (placement, cwd, workspace) => {
  const { client, line } = createConnectedClient({}, {});
  line.answer("fetch_agents_response", page([entry({ cwd }, { ...project, ...placement })]));
  await expect(client.fetchWorkspaces()).resolves.toMatchObject({ entries: [workspace] });
});

test("a change of an agent is told as the change of its workspace that it makes", async () => {
  const { client, line } = createConnectedClient({}, {});
  line.answer("fetch_agents_response", page([entry({}), entry({ id: "b" })]));
  const workspaces = client.observeWorkspaces();
  const heard: unknown[] = [];
  workspaces.subscribe({
    snapshot() {},
    update: (message) => {
      if (message.type !== "workspace_update") return;
      const { payload } = message;
      heard.push(
        payload.kind === "remove" ? `no ${payload.id}` : `${payload.workspace.id} ${payload.workspace.status}`,
      );
    },
  });
  // The page has to be read first. The updates below carry no project, so they count only for
  // agents already known from it.
  await workspaces.ready;
  const upsert = (agent: Partial<AgentSnapshotPayload>) =>
    line.say({ type: "agent_update", payload: { kind: "upsert", agent: createAgentSnapshot(agent) } });
  upsert({ status: "running" });
  // Agent `b` changes, but the running agent describes `/w`, so the derived workspace stays equal
  // and nothing is told.
  upsert({ id: "b", title: "Says nothing of the workspace" });
  // Neither the message nor an earlier page gives a project for this agent, so it is ignored.
  upsert({ id: "unknown", cwd: "/x" });
  // Archiving takes the running agent out. `b` is still in `/w` and describes it from now on, so
  // the workspace changes to done instead of disappearing.
  upsert({ archivedAt: "now" });
  // With its last agent the workspace goes too.
  line.say({ type: "agent_update", payload: { kind: "remove", agentId: "b" } });
  expect(heard).toEqual(["/w running", "/w done", "no /w"]);
});

test("an agent comes with its workspace, whichever message brings it; one that is none is not delivered", async () => {
  const { client, line, logger } = createConnectedClient({}, {});
  const heard: unknown[] = [];
  client.on("status", ({ payload }) => heard.push(payload.agent));
  line.say({ type: "status", payload: { status: "agent_resumed", agent: createAgentSnapshot() } });
  // This agent fails the schema, so placing it throws. The listener hears nothing of it and one
  // warning is logged.
  line.say({ type: "status", payload: { status: "agent_resumed", agent: { id: "a" } } });
  expect(heard).toEqual([createAgentSnapshot({ workspaceId: "/w" })]);
  expect(logger.warn).toHaveBeenCalledTimes(1);
  // An agent that brings a workspace id keeps it; the directory counts only when there is none.
  line.answer("fetch_agent_response", { agent: createAgentSnapshot({ workspaceId: "own" }), error: null });
  await expect(client.fetchAgent("a")).resolves.toMatchObject({ agent: { workspaceId: "own" } });
});
