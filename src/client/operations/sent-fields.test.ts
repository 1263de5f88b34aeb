import { expect, test } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { DaemonClient } from "../daemon-client.ts";

const features = { ownedSubscriptions: true, hubRelationship: true, pluginSourceInstallation: true };
const cwd = "/w";
const draftConfig = { provider: "claude", cwd };
const pullRequest = { cwd, repoOwner: "o", repoName: "r", checkRunId: 1 };
const plugin = { source: "s", id: "", ref: "main", pluginPath: "p" };
const source = { kind: "directory", path: cwd } as const;
const schedule = {
  prompt: "Look",
  cadence: { type: "every", everyMs: 1000 },
  target: { type: "self", agentId: "00000000-0000-4000-8000-000000000000" },
} as const;

// Where what is sent is not simply what was given.
test.each<[call: (client: DaemonClient) => Promise<unknown>, request: object]>([
  [(client) => client.fetchWorkspaces({ filter: {} }), { type: "fetch_workspaces_request", filter: {} }],
  [(client) => client.listProjects("r"), { type: "project.list.request", requestId: "r" }],
  [
    (client) => client.archiveRuvakWorktree({}),
    { type: "ruvak_worktree_archive_request", scope: "workspace", deleteWorktreeFromDisk: false },
  ],
  [
    (client) => client.createLegacyWorkspace({ source, idempotencyKey: "once" }),
    { type: "workspace.create.request", source },
  ],
  [
    (client) => client.checkoutForgeSetAutoMerge(cwd, { enabled: false, method: "squash" }),
    { type: "checkout.forge.set_auto_merge.request", cwd, enabled: false },
  ],
  [
    (client) => client.checkoutGithubGetCheckDetails({ ...pullRequest, changeRequestNumber: 2 }),
    { type: "checkout.github.get_check_details.request", ...pullRequest },
  ],
  [(client) => client.restartServer(" "), { type: "restart_server_request" }],
  [(client) => client.restartServer(" why "), { type: "restart_server_request", reason: " why " }],
  [
    (client) => client.updateHubPermissions({}),
    { type: "hub.management.daemon.permissions.update.request", grant: [], revoke: [] },
  ],
  [(client) => client.disconnectHub(), { type: "hub.management.daemon.disconnect.request", force: false }],
  [(client) => client.installPluginSource(plugin), { type: "plugin.source.install.request", source: "s", ref: "main" }],
  [(client) => client.getPluginSourceStatus(""), { type: "plugin.source.status.request" }],
  [
    (client) => client.saveAgentSkillsSelection({ mode: "all" }, []),
    { type: "agent.skills.save_selection.request", selection: { mode: "all" }, confirmedRemovals: [] },
  ],
  [
    (client) => client.scheduleCreate({ ...schedule, name: "", runOnCreate: false }),
    { type: "schedule/create", ...schedule, runOnCreate: false },
  ],
  [
    (client) => client.scheduleUpdate({ id: "s", name: null }),
    { type: "schedule/update", scheduleId: "s", name: null },
  ],
  [(client) => client.fetchAgentHistory({ search: "", filter: {} }), { type: "fetch_agent_history_request" }],
  [
    (client) => client.fetchRecentProviderSessions({ cwd: "", limit: 0, query: "" }),
    { type: "fetch_recent_provider_sessions_request", query: "" },
  ],
  [(client) => client.fetchAgent("a", "r"), { type: "fetch_agent_request", agentId: "a", requestId: "r" }],
  [(client) => client.fetchAgent({ agentId: "a" }), { type: "fetch_agent_request", agentId: "a" }],
  [(client) => client.listCommands("a", { draftConfig }), { type: "list_commands_request", agentId: "a", draftConfig }],
  [
    (client) => client.importAgent({ providerId: "p", providerHandleId: "h", cwd: "", labels: {} }),
    { type: "import_agent_request", providerId: "p", providerHandleId: "h" },
  ],
  [
    (client) => client.updateAgent("a", { name: "", labels: {} }),
    { type: "update_agent_request", agentId: "a", name: "" },
  ],
  [
    (client) => client.sendAgentMessage("a", "Hi"),
    {
      type: "send_agent_message_request",
      agentId: "a",
      text: "Hi",
      messageId: expect.stringMatching(/^[0-9a-f-]{36}$/),
    },
  ],
  [(client) => client.waitForFinish("a", 0), { type: "wait_for_finish_request", agentId: "a" }],
  [
    (client) => client.fetchAgentTimeline("a", { limit: 0, mergeWindow: false }),
    { type: "fetch_agent_timeline_request", agentId: "a", limit: 0 },
  ],
])("%s", async (call, request) => {
  const { client, line } = createConnectedClient({}, features);
  const answer = call(client);
  expect(line.sent()).toEqual([{ requestId: expect.any(String), ...request }]);
  await Promise.all([expect(answer).rejects.toThrow("Daemon client closed"), client.close()]);
});
