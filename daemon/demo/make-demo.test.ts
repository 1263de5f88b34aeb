import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { expect, test } from "vitest";
import { ToolCallDetailSchema } from "../../src/protocol/tool-call-detail.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon({ demo: true, workspaces: 10 });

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

test("as many workspaces as were asked for, with one at least that knows no git", async () => {
  const { entries } = await (await local.connect()).fetchWorkspaces();
  expect(entries).toHaveLength(10);
  expect(entries.find(({ name }) => name === "trips")).toMatchObject({ workspaceKind: "directory", status: "done" });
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
