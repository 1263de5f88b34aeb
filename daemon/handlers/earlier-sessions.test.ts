import { execFileSync } from "node:child_process";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

test("what was begun elsewhere is listed until it is imported, nothing is invented for real projects, and a provider that fails says so", async () => {
  const client = await local.connect();
  const list = (provider: string, rest = {}) => client.fetchRecentProviderSessions({ providers: [provider], ...rest });
  const demo = join(local.home, "demo/supper");
  await mkdir(join(demo, "src"), { recursive: true });
  await client.addProject(local.home);
  expect((await list("scripted")).entries).toEqual([]);
  await client.addProject(demo);
  const [first] = (await list("scripted", { limit: 15 })).entries;
  const { entries, filteredAlreadyImportedCount } = await list("scripted");
  expect([entries.length, filteredAlreadyImportedCount]).toEqual([40, 0]);
  expect((await list("scripted", { cwd: join(demo, "src") })).entries).toHaveLength(10);
  const found = await list("scripted", { query: "WHY amounts" });
  expect(found.entries.map(({ providerHandleId }) => providerHandleId)).toEqual([first!.providerHandleId]);
  expect((await list("fails-at-first")).providerErrors).toMatchObject([{ provider: "fails-at-first" }]);

  const { providerId, providerHandleId, cwd } = entries.find((entry) => entry.cwd.endsWith("src"))!;
  const importIt = () => client.importAgent({ providerId, providerHandleId, cwd });
  const [agent, other] = await Promise.all([importIt(), importIt()]);
  expect(agent).toMatchObject({ provider: "scripted", cwd });
  expect([other.id, (await importIt()).id]).toEqual([agent.id, agent.id]);
  expect((await client.fetchAgentTimeline(agent.id)).entries.length).toBeGreaterThan(1);
  const after = await list("scripted");
  expect([after.entries.length, after.filteredAlreadyImportedCount]).toEqual([39, 1]);

  const gone = entries.find((entry) => entry.cwd.endsWith("moved-away"))!;
  await expect(client.importAgent({ ...gone })).rejects.toThrow("moved-away");
});

test("a program that tells of one folder at a time is asked for worktrees too", async () => {
  const client = await local.connect();
  const root = join(local.home, "project");
  const git = (...words: string[]) => execFileSync("git", ["-C", root, ...words]);
  await mkdir(root);
  git("init", "--quiet");
  git("-c", "user.name=a", "-c", "user.email=a", "commit", "--quiet", "--allow-empty", "--message", "a");
  await client.addProject(root);
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd: root } });
  const program = join(import.meta.dirname, "../../tests/small-agent/small-agent.ts");
  const command = [process.execPath, program, "--load", "--apart"];
  await client.patchDaemonConfig({ providers: { apart: { extends: "acp", command } } });
  const { entries } = await client.fetchRecentProviderSessions({ providers: ["apart"] });
  const folders = entries.map(({ cwd }) => cwd);
  expect(folders).toEqual(expect.arrayContaining([root, workspace!.workspaceDirectory]));
});

test("a limit cuts off the oldest, in whatever order a program tells of them, and with a title or without", async () => {
  const client = await local.connect();
  await client.patchDaemonConfig({ providers: { teller: { extends: "acp", command: [process.execPath] } } });
  const sessions = ["2026-01-01", "2026-03-01", "2026-02-01"].map((updatedAt) => ({ sessionId: updatedAt, updatedAt }));
  const told = sessions.map((session) => ({ ...session, cwd: local.home }));
  vi.spyOn(local.daemon.host.world.acpAgents, "listSessions").mockResolvedValue(told);
  const { entries } = await client.fetchRecentProviderSessions({ providers: ["teller"], limit: 2 });
  expect(entries.map(({ providerHandleId }) => providerHandleId)).toEqual(["2026-03-01", "2026-02-01"]);
});
