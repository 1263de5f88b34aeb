import { existsSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;
beforeEach(async () => void (client = await local.connect()));

const makeAgent = (config = {}) => client.createAgent({ provider: "scripted", cwd: local.home, ...config });
const read = async (id: string) => (await client.fetchAgent(id))!.agent;

test("what a model does not have falls back to what it has, and each turn says what it runs on", async () => {
  const { id } = await makeAgent({ model: "deep", thinkingOptionId: "max", featureValues: { tone: "teaching" } });
  await client.setAgentModel(id, "swift");
  expect(await read(id)).toMatchObject({ model: "swift", thinkingOptionId: null, effectiveThinkingOptionId: null });
  await expect(client.setAgentThinkingOption(id, "max")).rejects.toThrow('Swift has no "max"');
  await client.setAgentModel(id, "");
  expect(await read(id)).toMatchObject({ model: null, effectiveThinkingOptionId: "medium" });
  expect(await client.setAgentMode(id, "all")).toMatchObject({ type: "warning" });

  await client.sendAgentMessage(id, "Hello");
  await client.waitForFinish(id);
  const { entries } = await client.fetchAgentTimeline(id);
  const choice =
    "Provider scripted · model by default · thinking medium · mode Full access · Auto-accept off · Fast off · Tone teaching";
  expect(entries[1]!.item).toMatchObject({ type: "reasoning", text: expect.stringContaining(choice) });
});

test("an agent that may only plan changes nothing, until it is given another mode", async () => {
  const { id } = await makeAgent({ modeId: "plan" });
  const path = join(local.home, "src/csv.js");
  const answer = async () => {
    const { final } = await client.waitForFinish(id);
    const [question] = final!.pendingPermissions;
    client.respondToPermission(id, question!.id, { behavior: "allow" });
    return question!.title;
  };
  await client.sendAgentMessage(id, "/export");
  await answer();
  await vi.waitFor(async () => expect((await client.waitForFinish(id)).lastMessage).toContain("I only plan"));
  expect(existsSync(path)).toBe(false);

  expect(await client.setAgentMode(id, "ask")).toBeNull();
  await client.sendAgentMessage(id, "/export");
  await answer();
  await vi.waitFor(async () => expect(await answer()).toBe("Write src/csv.js?"));
  await vi.waitFor(() => expect(existsSync(path)).toBe(true));
});

test("whoever changes an agent knows the change when the answer comes", async () => {
  const { id } = await makeAgent();
  const order: string[] = [];
  const following = await client.fetchAgents({ subscribe: {} });
  client.on("agent_update", () => order.push("update"));
  expect(following.entries.length).toBeGreaterThan(0);
  await client.updateAgent(id, { labels: { seen: "false" } });
  order.push("answer");
  expect(order).toEqual(["update", "answer"]);
});

test("what would be accepted and not done is refused", async () => {
  const agent = await makeAgent();
  await expect(client.setAgentFeature(agent.id, "unheard_of", true)).rejects.toThrow('"unheard_of"');
  await expect(client.resumeAgent(agent.persistence, { modeId: "plan" })).rejects.toThrow("as it was");
  const git = { createNewBranch: true, newBranchName: "own" };
  await expect(client.createAgent({ provider: "scripted", cwd: local.home, git })).rejects.toThrow("new worktree");
});
