import { execFileSync } from "node:child_process";
import { chmod, mkdir, mkdtemp, readFile, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as rest } from "node:timers/promises";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { addProject } from "../workspaces/add-project.ts";
import { finishArchiving, restoreWorkspace } from "../workspaces/archive-workspace.ts";
import { removeProject } from "../workspaces/remove-project.ts";
import { openWorld, type World } from "../world.ts";
import { createScheduleRunner } from "./run-schedule.ts";

const minute = 60_000;

let home: string;
let world: World;

const git = (cwd: string, ...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" }).trim();

/** Each new worktree finds a new file in it, in place of an agent's work. */
async function makeRepository(name: string): Promise<string> {
  const folder = join(home, name);
  await mkdir(folder);
  git(folder, "init", "--quiet", "--initial-branch", "main");
  const author = ["-c", "user.name=A", "-c", "user.email=a@example.org"];
  git(folder, ...author, "commit", "--quiet", "--allow-empty", "--message", "a");
  const hook = join(folder, ".git/hooks/post-checkout");
  await writeFile(hook, "#!/bin/sh\ngit branch --show-current > work.txt\n");
  await chmod(hook, 0o755);
  return folder;
}

async function startDaemon(): Promise<void> {
  world = await openWorld({ home, serverId: "s", speed: Infinity });
  await finishArchiving(world);
  world.schedules.start(createScheduleRunner(world));
}

/** Whether all that has begun is over, but for what waits for a person. */
function isQuiet(): boolean {
  const runs = world.schedules.summaries.flatMap(({ id }) => world.schedules.get(id).runs);
  const isOver = runs.every(({ status, agentId }) => {
    if (status !== "running") return true;
    return agentId !== null && world.agents.get(agentId).snapshot.pendingPermissions.length > 0;
  });
  return isOver && world.workspaces.archivings.size === 0;
}

/** The clock on the wall goes on only while nothing is under way. */
async function passTo(time: string): Promise<void> {
  const end = Date.parse(`2026-01-${time}Z`);
  while (Date.now() < end) {
    vi.advanceTimersByTime(Math.min(minute, end - Date.now()));
    do await rest(0);
    while (!isQuiet());
  }
}

function schedule(name: string, expression: string, prompt: string, cwd: string): string {
  const config = { provider: "scripted", cwd, isolation: "worktree" as const, archiveOnFinish: true };
  const cadence = { type: "cron" as const, expression, timezone: "UTC" };
  return world.schedules.create({ name, prompt, cadence, target: { type: "new-agent", config } }).summary.id;
}

beforeEach(async () => {
  home = await realpath(await mkdtemp(join(tmpdir(), "night-")));
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: new Date("2026-01-01T22:00:00Z") });
});
afterEach(async () => {
  await world.close();
  vi.useRealTimers();
  await rm(home, { recursive: true });
});

test("in the morning the lists say what has happened in the night, and no work is lost", async () => {
  const [shop, garden] = [await makeRepository("shop"), await makeRepository("garden")];
  await startDaemon();
  const tidy = schedule("Tidy", "0 */2 * * *", "Tidy up", shop);
  const upgrade = schedule("Upgrade", "15 1 * * *", "/fail", shop);
  const ask = schedule("Ask", "20 2 * * *", "/ask", shop);
  const report = schedule("Report", "0 5 * * *", "Report", shop);
  const water = schedule("Water", "0 * * * *", "Water it", garden);

  await passTo("01T23:30");
  await removeProject(world, (await addProject(world, garden)).id);
  await passTo("02T00:30");
  world.schedules.update(tidy, { prompt: "Tidy up well" });
  await passTo("02T02:30");
  await world.close();
  await startDaemon();
  await passTo("02T04:30");
  vi.setSystemTime("2026-01-02T06:10:00Z"); // The machine has slept.
  await passTo("02T07:00");

  const look = (id: string) => {
    const { status, lastRunAt, runs } = world.schedules.get(id).stored;
    expect(lastRunAt).toBe(runs.at(-1)!.startedAt);
    const told = runs.map((run) => {
      const { item } = world.agents.get(run.agentId!).timeline.rows[0]!;
      const prompt = item.type === "user_message" ? item.text : "";
      return [run.startedAt.slice(11, 16), prompt, run.error ?? run.status].join(" ");
    });
    return [status, ...told];
  };
  expect([tidy, upgrade, ask, report, water].map(look)).toEqual([
    [
      "active",
      "00:00 Tidy up succeeded",
      "02:00 Tidy up well succeeded",
      "04:00 Tidy up well succeeded",
      "06:11 Tidy up well succeeded",
    ],
    ["active", "01:15 /fail The provider is overloaded. Try again in a few minutes."],
    ["active", "02:20 /ask The host was restarted during this run."],
    ["active", "06:11 Report succeeded"],
    ["paused", "23:00 Water it succeeded"],
  ]);
  expect(world.projects.all.map(({ root }) => root)).toEqual([shop]);

  await rm(join(shop, ".git/hooks/post-checkout"));
  const runs = [tidy, upgrade, report].flatMap((id) => world.schedules.get(id).runs);
  for (const { workspaceId } of runs) await restoreWorkspace(world, workspaceId!);
  const found = runs.map(async ({ workspaceId }) => {
    const { directory, branch } = world.workspaces.get(workspaceId!);
    return [await readFile(join(directory, "work.txt"), "utf8"), `${branch}\n`];
  });
  for (const [work, branch] of await Promise.all(found)) expect(work).toBe(branch);
  expect(git(shop, "worktree", "list").split("\n")).toHaveLength(1 + runs.length + 1); // With the one that still asks.
});
