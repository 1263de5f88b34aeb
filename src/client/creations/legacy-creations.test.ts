import { expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot.ts";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { AgentCreateOptions, CreationObserver } from "./creation-options.ts";

const place = { provider: "claude", cwd: "/w/a" };
const agent = createAgentSnapshot();
const workspace = {
  id: "1",
  projectId: "p",
  projectDisplayName: "P",
  projectRootPath: "/w",
  workspaceDirectory: "/trees/1/",
  projectKind: "git",
  workspaceKind: "worktree",
  name: "W",
  status: "done",
  activityAt: null,
};

function createOlderHost(features = {}) {
  const { client, line } = createConnectedClient({}, { ownedSubscriptions: true, ...features });
  line.onRequest = ({ type, requestId }) => {
    const made = { requestId, workspace, setupTerminalId: null, error: null };
    if (type === "workspace.create.request") line.say({ type: "workspace.create.response", payload: made });
    else line.say({ type: "status", payload: { status: "agent_created", requestId, agentId: "a", agent } });
  };
  return { client, line };
}

test.each<[string, Partial<AgentCreateOptions>, features: object, sent: object]>([
  ["no receipts", { labels: {} }, {}, { labels: {} }],
  [
    "receipts",
    { images: [], autoArchive: false },
    { agentRequestReceipts: true },
    { idempotencyKey: "k", autoArchive: false },
  ],
  ["something to do", { initialPrompt: "Go" }, { agentRequestReceipts: true }, { initialPrompt: "Go" }],
])("an agent on an older host, with %s", async (_, options, features, sent) => {
  const { client, line } = createOlderHost(features);
  await expect(client.createAgent({ ...place, idempotencyKey: "k", ...options })).resolves.toEqual(agent);
  const request = { type: "create_agent_request", requestId: expect.any(String), config: place, labels: {} };
  expect(line.sent()).toEqual([{ ...request, ...sent }]);
});

test.each([
  ["its own place in the source", { kind: "directory", path: "/w" } as const],
  ["its own place in the project", { kind: "worktree", projectId: "p" } as const],
])("a workspace and its first agent, which gets %s", async (_, source) => {
  const { client, line } = createOlderHost();
  const onEvent = vi.fn<CreationObserver>();
  const result = await client.createWorkspace({ source, agent: place, onEvent });
  expect(result).toMatchObject({ workspace: { id: "1" }, agent });
  expect(onEvent.mock.calls).toMatchObject([[{ phase: "workspace_ready", workspaceId: "1" }]]);
  const [, request] = line.sent();
  expect(request).toMatchObject({ config: { provider: "claude", cwd: "/trees/1/a" }, workspaceId: "1" });
});

test("what an older host cannot do is refused before anything is made", async () => {
  const { client, line } = createOlderHost();
  const source = { kind: "directory", path: "/other" } as const;
  const agentId = "0b0e7a4c-5c1e-4c39-9d3a-0f4a6f6f8a11";
  const chosen = "Update the host to use caller-selected creation IDs.";
  await expect(client.createAgent({ ...place, agentId })).rejects.toThrow(chosen);
  await expect(client.createWorkspace({ source, workspaceId: "wks_0" })).rejects.toThrow(chosen);
  const outside = "Agent directory must be inside the workspace source";
  await expect(client.createWorkspace({ source, agent: place })).rejects.toThrow(outside);
  expect(line.sent()).toEqual([]);
});
