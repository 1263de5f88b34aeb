import { execFileSync } from "node:child_process";
import { cpSync, existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, rename, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { ScheduleSummary } from "../../src/protocol/schedule-records.ts";
import { createScheduleRunner } from "./schedules/run-schedule.ts";
import { makeWorkspace, openWorkspace } from "./workspaces/make-workspace.ts";
import { archiveWorkspace, finishArchiving, restoreWorkspace } from "./workspaces/archive-workspace.ts";
import { openWorld, type World } from "./world.ts";

let home: string;
let folder: string;
let world: World;
/** Without `close` it is as if the daemon had been killed before. */
const start = () => openWorld({ home, serverId: "s", speed: Infinity });
const makeAgent = (id: string, workspaceId: string) =>
  world.agents.create({ id, config: { provider: "scripted", cwd: folder }, workspaceId });
const git = (...args: string[]) => execFileSync("git", args, { cwd: folder, encoding: "utf8" });
function makeRepository() {
  git("init", "--quiet", "--initial-branch", "main");
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--allow-empty", "--message", "a");
}

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(home, { recursive: true }));
  folder = join(home, "project");
  await mkdir(folder);
  world = await start();
});

test("what is damaged keeps nothing else from being there, and can still be mended", async () => {
  const { id } = await openWorkspace(world, folder);
  for (const name of ["sound", "damaged", "torn"]) await makeAgent(name, id);
  const torn = world.agents.get("torn");
  for (const text of ["one", "two"]) torn.record({ type: "assistant_message", text, messageId: text });
  await world.close();
  const damaged = join(home, "agents/damaged/agent.json");
  await writeFile(damaged, '{"agent":');
  const timeline = join(home, "agents/torn/timeline.jsonl");
  await writeFile(timeline, (await readFile(timeline, "utf8")).replace('"text":"one"', '"text":one'));
  const little = ["provider-offers", "unfinished-worktrees", "workspace-setups", "workspace-labels"];
  for (const name of little) await writeFile(join(home, `${name}.json`), "{");
  await writeFile(join(home, "agents/.DS_Store"), "");

  const log = vi.spyOn(console, "error").mockReturnValue();
  world = await start();
  expect(world.agents.all.map((agent) => agent.id).toSorted()).toEqual(["sound", "torn"]);
  expect(world.agents.get("torn").timeline.rows).toMatchObject([{ item: { text: "two" } }]);
  const heartbeat = { target: { type: "agent", agentId: "damaged" } } as ScheduleSummary;
  expect(createScheduleRunner(world).findObstacle(heartbeat)).toMatchObject({ kind: "away" });
  const told = log.mock.calls.map(([text]) => String(text)).join("\n");
  log.mockRestore();
  for (const name of [damaged, timeline, ...little]) expect(told).toContain(name);
  const [, place = ""] = /lies in (\S+agent\.json\S+) now/.exec(told) ?? [];
  expect(await readFile(place, "utf8")).toBe('{"agent":');
  await world.close();
});

test("the end waits for what is still being written", async () => {
  const { id } = await openWorkspace(world, folder);
  await world.workspaces.change(id, { title: "long".repeat(5_000_000) });
  world.workspaces.endArchiving(id, new Date().toISOString());
  await world.close();
  expect(existsSync(join(home, "workspaces.json.new"))).toBe(false);
});

test("what a forge answers after the end is not written over what the next daemon knows", async () => {
  makeRepository();
  await openWorkspace(world, folder);
  await world.close();
  await world.forge.read(folder);
  await world.forge.close();
  expect(existsSync(join(home, "forge-answers.json"))).toBe(false);
});

test("a wrong entry in the lists of projects and workspaces costs itself alone", async () => {
  const other = join(home, "other");
  await mkdir(other);
  const [kept, lost] = [await openWorkspace(world, folder), await openWorkspace(world, other)];
  await world.close();
  for (const [name, id] of [
    ["workspaces", lost.id],
    ["projects", lost.projectId],
  ] as const) {
    const path = join(home, `${name}.json`);
    const entries = JSON.parse(await readFile(path, "utf8")) as { id: string }[];
    await writeFile(path, JSON.stringify(entries.map((entry) => (entry.id === id ? { id } : entry))));
  }
  const log = vi.spyOn(console, "error").mockReturnValue();
  world = await start();
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
  expect(world.projects.all.map(({ id }) => id)).toEqual([kept.projectId]);
  expect(world.workspaces.directory.entries.map(({ id }) => id)).toEqual([kept.id]);
  await world.close();
});

test("what is cut off says so: a long prompt, and calls of agents and subagents", async () => {
  const agent = await makeAgent("a", (await openWorkspace(world, folder)).id);
  const call = { type: "tool_call", callId: "c", name: "Read", detail: { type: "read", filePath: "a" } } as const;
  agent.record({ ...call, status: "running", error: null });
  agent.record({ type: "user_message", text: "Two", messageId: "two" });
  agent.record({ ...call, status: "completed", error: null });
  await agent.rewind("two", "conversation");
  expect(agent.timeline.entries).toMatchObject([{ item: { status: "canceled" } }]);

  const now = new Date();
  const subagent = await agent.subagents.start({ title: "Look", description: "", toolCallId: "t" }, now);
  agent.subagents.record(subagent, { ...call, status: "running", error: null }, now);
  const prompted = agent.prompt({ text: "Long ".repeat(20_000) });
  const killed = `${home}-killed`;
  onTestFinished(() => rm(killed, { recursive: true }));
  cpSync(home, killed, { recursive: true });
  await prompted;
  await world.close();

  world = await openWorld({ home: killed, serverId: "s", speed: Infinity });
  const { snapshot, timeline, subagents } = world.agents.get("a");
  expect(snapshot.lastUserMessageAt).not.toBeNull();
  expect(timeline.entries.at(-1)).toMatchObject({ item: { type: "notification", level: "warning" } });
  expect(subagents.get(subagent.descriptor.id)?.timeline.entries).toMatchObject([{ item: { status: "canceled" } }]);
  await world.close();
});

test.each([
  ["that an older version has made", undefined, true],
  ["whose program can take it back", false, false],
])("an agent %s goes on as what it was", async (_name, isScripted, expected) => {
  await makeAgent("a", (await openWorkspace(world, folder)).id);
  await world.close();
  const path = join(home, "agents/a/agent.json");
  const saved = JSON.parse(await readFile(path, "utf8")) as object;
  await writeFile(path, JSON.stringify({ ...saved, isScripted }));
  world = await start();
  const agent = world.agents.get("a");
  expect(agent.snapshot.capabilities.supportsRewindBoth).toBe(true);
  expect(agent.isScripted).toBe(expected);
  await world.close();
});

test("what the disk doesn't take is as it was before, and the daemon starts all the same", async () => {
  const { id, projectId } = await openWorkspace(world, folder);
  const agent = await makeAgent("a", id);
  // A folder in the place of what is written next: as good as a full disk.
  const blocked = ["workspaces", "projects", "workspace-labels", "running", "agents/a/agent"];
  for (const name of blocked) await mkdir(join(home, `${name}.json.new`));
  const log = vi.spyOn(console, "error").mockReturnValue();
  const look = () => ({
    agent: [agent.snapshot.title, agent.snapshot.archivedAt],
    workspace: { ...world.workspaces.describe(id), activityAt: "" },
    projects: world.projects.directory.entries,
    labels: world.labels.catalog.entries,
  });
  const before = look();
  const project = world.projects.get(projectId);
  for (const act of [
    () => world.workspaces.change(id, { title: "New" }),
    () => archiveWorkspace(world, id),
    () => world.projects.change({ ...project, customName: "New" }),
    () => world.labels.assign(id, { name: "New", color: "red" }, true),
    () => agent.changeForGood({ title: "New" }),
    () => agent.archive("now"),
  ]) {
    await expect(act()).rejects.toThrow("EISDIR");
  }
  expect(look()).toEqual(before);

  world = await start();
  expect(world.workspaces.describe(id)).toMatchObject({ title: null });
  log.mockRestore();
  await world.close();
});

test("why an agent stopped is told also on a full disk, and written with what it is told next", async () => {
  const agent = await makeAgent("a", (await openWorkspace(world, folder)).id);
  agent.record({ type: "assistant_message", text: "One" });
  const file = join(home, "agents/a/timeline.jsonl");
  await rename(file, `${file} elsewhere`);
  await mkdir(`${file}.new`);
  const news = vi.fn<(kind: string) => void>();
  world.agents.news.add(({ kind }) => news(kind));
  const log = vi.spyOn(console, "error").mockReturnValue();
  agent.note({ type: "error", message: "The disk is full" });
  agent.note({ type: "error", message: "It is still full" });
  log.mockRestore();
  expect(news.mock.calls).toEqual([["replacement"], ["replacement"]]);
  const told = ["assistant_message", "error", "error"];
  expect(agent.timeline.page({}).entries.map(({ item }) => item.type)).toEqual(told);

  await rm(`${file}.new`, { recursive: true });
  await rename(`${file} elsewhere`, file);
  agent.record({ type: "assistant_message", text: "Two" });
  const { rows, epoch } = agent.timeline;
  expect(rows.map(({ item }) => item.type)).toEqual([...told, "assistant_message"]);
  await world.close();
  world = await start();
  const { timeline } = world.agents.get("a");
  expect([timeline.epoch, timeline.rows]).toEqual([epoch, rows]);
  await world.close();
});

test.each([
  ["while its agents were put away", false],
  ["after its folder was gone", true],
])("a worktree whose archiving was cut short %s comes back with its agents and its work", async (_when, isGone) => {
  makeRepository();
  const source = { kind: "worktree", cwd: folder, branchName: "b" } as const;
  const { id, workspaceDirectory } = await makeWorkspace(world, source);
  await writeFile(join(workspaceDirectory, "new.txt"), "new");
  for (const name of ["one", "two"]) await makeAgent(name, id);
  if (isGone) {
    vi.spyOn(world.workspaces, "endArchiving").mockImplementation(() => {});
    await archiveWorkspace(world, id);
  } else {
    await world.workspaces.beginArchiving(id, { at: "then", removesWorktree: true, isWorkKept: false });
    await world.agents.get("one").archive("then");
  }

  world = await start();
  await finishArchiving(world);
  expect(world.workspaces.directory.get(id)).toBeUndefined();
  await restoreWorkspace(world, id);
  expect(world.agents.inWorkspace(id).map(({ snapshot }) => snapshot.archivedAt)).toEqual([null, null]);
  expect(await readFile(join(workspaceDirectory, "new.txt"), "utf8")).toBe("new");
  await world.close();
});

test("worktrees that are made at once for the same title get a branch and a folder each", async () => {
  makeRepository();
  const source = { kind: "worktree", cwd: folder, worktreeSlug: "tidy-up" } as const;
  const made = await Promise.all([makeWorkspace(world, source), makeWorkspace(world, source)]);
  expect(made.map(({ name }) => name).toSorted()).toEqual(["tidy-up", "tidy-up-2"]);
  expect(new Set(made.map(({ workspaceDirectory }) => workspaceDirectory)).size).toBe(2);
  await world.close();
});
