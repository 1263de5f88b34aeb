import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { expect, test } from "vitest";
import { ToolCallDetailSchema } from "../../src/protocol/tool-call-detail.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { writeForgeFile } from "./played-forge/played-forge.ts";

const local = prepareLocalDaemon({ demo: true, beginsWithDemo: true, workspaces: 10 });

async function findAgent(branch: string, text: string) {
  const client = await local.connect();
  const { entries } = await client.fetchAgents();
  const found = entries.find(({ agent, project }) => project.workspaceName === branch && agent.title?.includes(text));
  const agentId = found!.agent.id;
  return { client, agentId, ...(await client.waitForFinish(agentId)) };
}

test("the first look finds agents in every state", async () => {
  expect(await findAgent("csv-export", "CSV")).toMatchObject({ status: "permission" });
  expect(await findAgent("newer-node", "upgrade")).toMatchObject({ status: "error" });
  expect(await findAgent("main", "settle")).toMatchObject({ status: "idle" });
  expect(await findAgent("handbook", "handbook")).toMatchObject({ status: "idle" });
});

test("the app begins with the agent that was set to work, until somebody has written to one", async () => {
  const { client, agentId } = await findAgent("main", "cent");
  const findStart = () =>
    fetch(`http://127.0.0.1:${local.daemon.port}`, { redirect: "manual" }).then(
      ({ headers }) => headers.get("location"),
      () => null, // No pages are served here.
    );
  expect(await findStart()).toBe(`/h/${local.daemon.host.identity.serverId}/agent/${agentId}`);
  const { agentId: other } = await findAgent("main", "settle");
  await client.sendAgentMessage(other, "Thank you");
  expect(await findStart()).toBeNull();
});

test("as many workspaces as were asked for, with one at least that knows no git", async () => {
  const { entries } = await (await local.connect()).fetchWorkspaces();
  expect(entries).toHaveLength(10);
  expect(entries.find(({ name }) => name === "trips")).toMatchObject({ workspaceKind: "directory", status: "done" });
});

test("agents that play scripts come first where they are at home, and last in a person's own projects", async () => {
  const client = await local.connect();
  const listIn = async (cwd: string) => (await client.getProvidersSnapshot({ cwd })).entries.map((it) => it.provider);
  const { entries } = await client.fetchWorkspaces();
  const worktree = entries.find(({ name }) => name === "csv-export")!;
  expect((await listIn(worktree.workspaceDirectory)).indexOf("scripted")).toBe(0);
  expect((await listIn(local.home)).at(-1)).toBe("scripted");
});

test("an agent really mends the project, and commits when it may", async () => {
  const { client, agentId, final } = await findAgent("main", "cent");
  const { id, title } = final!.pendingPermissions[0]!;
  expect(title).toBe("Commit the change?");
  await client.respondToPermissionAndWait(agentId, id, { behavior: "allow" });
  expect((await client.waitForFinish(agentId)).lastMessage).toContain("The change is **committed**.");

  const { entries } = await client.fetchAgentTimeline(agentId);
  const runs = entries.flatMap(({ item }) =>
    item.type === "tool_call" && item.detail.type === "shell" && item.detail.command === "npm test"
      ? [item.status]
      : [],
  );
  expect(runs).toEqual(["failed", "completed"]);
  const cwd = join(local.home, "demo/supper");
  expect(execFileSync("git", ["log", "-1", "--format=%s", "--name-only"], { cwd, encoding: "utf8" })).toBe(
    "Hand out the cents that are left over\n\nsrc/split.js\n",
  );
});

test("every kind of tool call can be seen in every status", async () => {
  const { client, agentId } = await findAgent("main", "settle");
  const seen = new Set<string>();
  const following = client.subscribeAgentTimeline(agentId, ({ payload }) => {
    const item = "event" in payload && payload.event.type === "timeline" ? payload.event.item : undefined;
    if (item?.type === "tool_call") seen.add(`${item.detail.type} ${item.status}`);
  });
  await following.ready;
  await client.sendAgentMessage(agentId, "/calls");
  await client.waitForFinish(agentId);
  const types = ToolCallDetailSchema.options.map(({ shape }) => shape.type.value);
  const statuses = ["running", "completed", "failed", "canceled"];
  expect(seen).toEqual(new Set(types.flatMap((type) => statuses.map((status) => `${type} ${status}`))));
});

test("one conversation has gone on for weeks", async () => {
  const { client, agentId } = await findAgent("main", "Every dinner");
  const { entries, window } = await client.fetchAgentTimeline(agentId, { limit: 5 });
  expect([entries.length, window.maxSeq]).toEqual([5, 10_000]);
});

test("there are past sessions, and schedules of every kind", async () => {
  const client = await local.connect();
  const { entries } = await client.fetchAgentHistory({ page: { limit: 200 } });
  const past = entries.filter(({ agent }) => agent.archivedAt);
  const days = (Date.now() - Date.parse(past.at(-1)!.agent.updatedAt)) / 86_400_000;
  expect([past.length, Math.round(days)]).toEqual([24, 38]);
  const { schedules } = await client.scheduleList();
  const kinds = schedules.map(({ target, status, expiresAt }) => [target.type, status, Boolean(expiresAt)].join(" "));
  expect(kinds.toSorted()).toEqual([
    "agent active false",
    "agent completed false",
    "new-agent active false",
    "new-agent active false",
    "new-agent completed true",
    "new-agent paused false",
  ]);
});

test("the project is at home on a forge, and git finds its remote all the same", async () => {
  const client = await local.connect();
  const cwd = join(local.home, "demo/supper");
  const search = { cwd, query: "#14 tips", kinds: ["change_request" as const] };
  const found = [expect.objectContaining({ number: 14, headRefName: "round-up-tips" })];
  expect(await client.searchForge(search)).toMatchObject({ authState: "authenticated", items: found });
  expect(await client.searchGitHub(search)).toMatchObject({ items: [{ kind: "pr" }], featuresEnabled: true });
  await writeForgeFile(local.home, { authState: "unauthenticated", items: [] });
  expect(await client.searchForge(search)).toMatchObject({ authState: "unauthenticated", items: [] });
  expect(await client.searchForge({ ...search, cwd: local.home })).toMatchObject({ authState: "no_remote" });
  execFileSync("git", ["fetch", "--quiet"], { cwd });
});

test("an agent looks at what comes with a message", async () => {
  const { client, agentId } = await findAgent("newer-node", "upgrade");
  const { file } = await client.uploadFile({ fileName: "a.csv", mimeType: "text/csv", bytes: Buffer.from("who;what") });
  const data = "R0lGODlhAwACAIAAAAAAAP///yH5BAEAAAAALAAAAAADAAIAAAIChF8AOw==";
  const images = [{ data, mimeType: "image/gif" }];
  await client.sendAgentMessage(agentId, "Look", { images, attachments: [file!] });
  const { lastMessage } = await client.waitForFinish(agentId);
  expect(lastMessage).toContain("3 × 2 pixels");
  expect(lastMessage).toContain('which begins with "who;what"');
});

test("an agent can be answered by somebody else, and goes on with what it was told", async () => {
  const { client, agentId } = await findAgent("newer-node", "upgrade");
  await client.sendAgentMessage(agentId, "/ask");
  const { final } = await client.waitForFinish(agentId);
  expect(final?.pendingPermissions).toMatchObject([{ title: "Push the branch?" }]);
  await client.respondToPermissionAndWait(agentId, final!.pendingPermissions[0]!.id, { behavior: "deny" });
  expect((await client.waitForFinish(agentId)).lastMessage).toContain("you said no");
});
