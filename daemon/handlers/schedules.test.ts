import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { appendFile, mkdtemp, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { newId } from "../../src/base/random.ts";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { makeWorkspace } from "../world/workspaces/make-workspace.ts";

const local = prepareLocalDaemon();
const cadence = { type: "cron" as const, expression: "0 9 * * *", timezone: "Europe/Berlin" };

let client: DaemonClient;
let cwd: string;

beforeAll(async () => {
  cwd = await mkdtemp(join(local.home, "project-"));
  const git = (...words: string[]) => execFileSync("git", words, { cwd });
  git("init", "--quiet");
  await writeFile(join(cwd, "readme"), "");
  git("add", "readme");
  git("-c", "user.name=a", "-c", "user.email=a", "commit", "--quiet", "--message", "a");
});
beforeEach(async () => {
  client = await local.connect();
});

const newAgent = (config = {}) => ({ type: "new-agent" as const, config: { provider: "scripted", cwd, ...config } });

async function whenRunsEnded(id: string) {
  return vi.waitFor(async () => {
    const { runs } = await client.scheduleLogs({ id });
    expect(runs.length).toBeGreaterThan(0);
    expect(runs.filter(({ status }) => status === "running")).toEqual([]);
    return runs;
  });
}

test("a schedule is made, changed, paused and deleted, and outlives the daemon", async () => {
  const { schedule, error } = await client.scheduleCreate({
    prompt: "Look",
    name: " Every morning ",
    cadence,
    target: newAgent({ model: "a", modeId: "b", title: "Every morning" }),
    maxRuns: 3,
  });
  expect(error).toBeNull();
  const { id } = schedule!;
  expect(schedule).toMatchObject({ name: "Every morning", status: "active", nextRunAt: expect.any(String) });
  await local.restart();
  client = await local.connect();
  expect((await client.scheduleList()).schedules).toEqual([schedule]);

  const newAgentConfig = { model: null, archiveOnFinish: true };
  const updated = await client.scheduleUpdate({ id, name: null, maxRuns: null, newAgentConfig });
  expect(updated.schedule).toMatchObject({ name: null, prompt: "Look", maxRuns: null, runs: [] });
  expect(updated.schedule!.target).toEqual(newAgent({ modeId: "b", archiveOnFinish: true, title: null }));
  expect((await client.schedulePause({ id })).schedule).toMatchObject({ status: "paused", nextRunAt: null });
  expect((await client.scheduleResume({ id })).schedule).toMatchObject({ status: "active", pausedAt: null });
  const bad = await client.scheduleUpdate({ id, cadence: { ...cadence, timezone: "Nowhere" } });
  expect(bad).toMatchObject({ schedule: null, error: expect.stringContaining("Nowhere") });
  expect(await client.scheduleDelete({ id })).toMatchObject({ scheduleId: id, error: null });
  expect(await client.scheduleInspect({ id })).toMatchObject({ schedule: null, error: expect.any(String) });
});

test("a run in a worktree of its own leaves nothing behind but its record", async () => {
  const target = newAgent({ isolation: "worktree", archiveOnFinish: true });
  const { schedule } = await client.scheduleCreate({ prompt: "Look", name: "Look", cadence, target });
  const { id } = schedule!;
  const begun = await client.scheduleRunOnce({ id });
  expect(begun.schedule).toMatchObject({
    lastRunAt: expect.any(String),
    runs: [{ agentId: expect.any(String) }],
  });
  const [run] = await whenRunsEnded(id);
  expect(run).toMatchObject({ status: "succeeded", output: expect.any(String), error: null });
  const { agent } = (await client.fetchAgent(run!.agentId!))!;
  expect(agent).toMatchObject({ title: "Look", cwd: expect.stringMatching(/worktrees.*look$/) });
  await vi.waitFor(async () => {
    const { entries } = await client.fetchWorkspaces();
    expect(entries.map(({ id: workspaceId }) => workspaceId)).not.toContain(run!.workspaceId);
  });
  expect(existsSync(agent.cwd)).toBe(false);
});

test.each<[string, (agentId: string, workspaceId: string) => unknown]>([
  ["has a terminal there", (_, workspaceId) => client.createTerminal(cwd, undefined, undefined, { workspaceId })],
  [
    "looks at its agent",
    (focusedAgentId) =>
      client.sendHeartbeat({
        deviceType: "web",
        focusedAgentId,
        focusedTerminalId: null,
        lastActivityAt: new Date(0).toISOString(),
        appVisible: true,
      }),
  ],
])("a run's worktree stays where somebody %s", async (_name, come) => {
  const target = newAgent({ isolation: "worktree", archiveOnFinish: true });
  const finish = async (wanted: typeof come) => {
    const { schedule } = await client.scheduleCreate({ prompt: "/ask", cadence, target });
    const { id } = schedule!;
    const [run] = (await client.scheduleRunOnce({ id })).schedule!.runs;
    const { agentId, workspaceId } = run!;
    const { final } = await client.waitForFinish(agentId!);
    await wanted(agentId!, workspaceId!);
    await client.respondToPermissionAndWait(agentId!, final!.pendingPermissions[0]!.id, { behavior: "deny" });
    await whenRunsEnded(id);
    return () => local.daemon.host.world.workspaces.directory.get(workspaceId!) !== undefined;
  };
  const isThere = await finish(come);
  const isOtherThere = await finish(() => {});
  await vi.waitFor(() => expect(isOtherThere()).toBe(false));
  expect(isThere()).toBe(true);
});

test("a run that the daemon's end cuts off leaves its workspace only where it had an agent, also one that can't be read now", async () => {
  const { schedule } = await client.scheduleCreate({ prompt: "Look", cadence, target: newAgent() });
  const { world } = local.daemon.host;
  const times = { scheduledFor: schedule!.createdAt, startedAt: schedule!.createdAt, endedAt: null };
  const cutOff = async (agentId: string | null) => {
    const { id: workspaceId } = await makeWorkspace(world, { kind: "worktree", cwd });
    const run = { id: workspaceId, ...times, status: "running", agentId, workspaceId, output: null, error: null };
    await appendFile(join(local.home, "schedules", `${schedule!.id}.jsonl`), `${JSON.stringify(run)}\n`);
    return () => local.daemon.host.world.workspaces.get(workspaceId).archivedAt;
  };
  const [unreadable, unbegun] = [await cutOff(newId()), await cutOff(null)];
  await local.restart();
  await vi.waitFor(() => expect(unbegun()).not.toBeNull());
  expect(unreadable()).toBeNull();
});

test("a run that can't begin says why", async () => {
  const target = newAgent({ cwd: join(cwd, "missing") });
  const { schedule } = await client.scheduleCreate({ prompt: "Look", cadence, target, runOnCreate: true });
  const [run] = await whenRunsEnded(schedule!.id);
  expect(run).toMatchObject({ status: "failed", error: expect.stringContaining("missing") });
  expect(await client.scheduleRunOnce({ id: schedule!.id })).toMatchObject({ schedule: null, error: run!.error });
});

test("a heartbeat leaves an agent alone that is at work, and its run lasts until the agent has its answer", async () => {
  const { id: agentId } = await client.createAgent({ provider: "scripted", cwd });
  const target = { type: "self" as const, agentId };
  const { schedule } = await client.scheduleCreate({ prompt: "/ask", cadence, target });
  const { id } = schedule!;
  expect(schedule!.target).toEqual({ type: "agent", agentId });
  expect((await client.scheduleRunOnce({ id })).error).toBeNull();
  const { final } = await client.waitForFinish(agentId);
  expect(await client.scheduleRunOnce({ id })).toMatchObject({ error: expect.stringContaining("at work") });
  expect((await client.scheduleLogs({ id })).runs).toMatchObject([{ status: "running", agentId }]);
  await client.respondToPermissionAndWait(agentId, final!.pendingPermissions[0]!.id, { behavior: "deny" });
  expect(await whenRunsEnded(id)).toMatchObject([{ status: "succeeded" }]);
  await client.deleteAgent(agentId);
  expect(await client.scheduleRunOnce({ id })).toMatchObject({ error: expect.stringContaining("gone") });
});
