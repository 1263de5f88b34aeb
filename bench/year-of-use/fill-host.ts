/*
 * Builds the data folder of a host after a long time of heavy use. An open world first makes two
 * repositories, the workspaces, one agent with a conversation, and the schedules with their past
 * runs. Once that world is closed, its files serve as patterns: workspaces and agents are
 * multiplied by writing changed copies next to them, with new ids and earlier times.
 */
import { execFileSync } from "node:child_process";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { newId } from "../../src/base/random.ts";
import type { AgentSnapshotPayload } from "../../src/protocol/agent-records.ts";
import type { AgentTimelineItem } from "../../src/protocol/timeline-items.ts";
import type { AgentFile } from "../../daemon/world/agents/agent-record.ts";
import { PastPace } from "../../daemon/world/agents/pace.ts";
import type { Workspace } from "../../daemon/world/workspaces/workspace.ts";
import { makeWorkspace } from "../../daemon/world/workspaces/make-workspace.ts";
import { openWorld, type World } from "../../daemon/world/world.ts";

interface Use {
  /**
   * Sets the number of copied agents, of archived workspaces and, up to 100, of runs for each
   * schedule.
   */
  days: number;
  /** Of the first repository. The others are a tenth as large. */
  files: number;
  /** Open ones, with that of the first repository. */
  workspaces: number;
}

const day = 24 * 60 * 60 * 1000;
/**
 * One every 90 minutes: 365 days give 5840 copies.
 */
const agentsADay = 16;
const schedules = 20;
/** Agents that are still open; people put the others away. */
const openAgents = 60;

/**
 * Fills a new host's data with what some time of heavy use leaves there. The daemon writes one of each kind itself, and the
 * others are copies, so that the files always have its own form. Gives the folder of the large repository.
 */
export async function fillHost(home: string, { days, files, workspaces }: Use): Promise<string> {
  const world = await openWorld({ home, serverId: "bench", speed: Infinity });
  const large = await makeRepository(join(home, "repositories/large"), files);
  const small = await makeRepository(join(home, "repositories/small"), files / 10);
  const { id: workspaceId } = await makeWorkspace(world, { kind: "directory", path: large });
  // Counts from 1 because the large repository already has its workspace: 40 in all means 39
  // worktrees of the small one.
  for (let index = 1; index < workspaces; index += 1)
    await makeWorkspace(world, { kind: "worktree", cwd: small, branchName: `task-${index}` });
  const agentId = await makeAgent(world, workspaceId, large);
  for (let index = 0; index < schedules; index += 1) makeSchedule(world, index, Math.min(days, 100), large);
  // The copying below works on the files themselves, and workspaces.json is rewritten whole, so
  // the world must have finished with them.
  await world.close();
  await copyWorkspaces(home, workspaceId, days);
  await copyAgent(join(home, "agents"), agentId, days * agentsADay);
  return large;
}

/** With twelve files in each folder. */
async function makeRepository(root: string, files: number): Promise<string> {
  // The last folder takes what is left: 100 files fill eight folders and put four in module-96. A
  // package holds a hundred folders, so file 1200 begins package-1.
  for (let index = 0; index < files; index += 12) {
    const folder = join(root, `package-${Math.floor(index / 1200)}/module-${index}`);
    await mkdir(folder, { recursive: true });
    const names = Array.from({ length: Math.min(12, files - index) }, (_, file) => join(folder, `part-${file}.ts`));
    // Each file holds its own path, so no two have the same content and git stores every one
    // separately.
    await Promise.all(names.map((name) => writeFile(name, `export const name = "${name}";\n`)));
  }
  // The root folder exists by now only because the loop made it along with the first module, so
  // there must be at least one file.
  const git = (...args: string[]) => execFileSync("git", args, { cwd: root });
  git("init", "--quiet", "--initial-branch", "main");
  git("add", ".");
  // The identity is passed along so that the commit also works where git has none configured.
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "All");
  return root;
}

/** With a conversation of some 50 KB. */
async function makeAgent(world: World, workspaceId: string, cwd: string): Promise<string> {
  const id = newId();
  const config = { provider: "scripted", cwd, title: "Tidy up" };
  const agent = await world.agents.create({ id, config, workspaceId }, new PastPace(new Date(Date.now() - day)));
  for (let turn = 0; turn < 12; turn += 1) {
    const messageId = newId();
    // Eight items a turn, five of them tool calls, which makes 96 over the twelve turns.
    const items: AgentTimelineItem[] = [
      { type: "user_message", text: `Please look at module ${turn}.`, messageId },
      { type: "reasoning", text: "It may be best to begin with what others import. ".repeat(4) },
      ...Array.from({ length: 5 }, (_, call) => describeCall(`${turn}-${call}`)),
      { type: "assistant_message", text: "It is tidy now, and everything still works. ".repeat(8), messageId },
    ];
    for (const item of items) agent.record(item, `turn-${turn}`);
  }
  // copyAgent shifts this time and needs it to be set: a missing one would not parse to a valid
  // date, and turning that into text throws.
  agent.change({ lastUserMessageAt: agent.pace.now().toISOString() });
  await agent.written;
  return id;
}

function describeCall(callId: string): AgentTimelineItem {
  const detail = { type: "shell" as const, command: "npm test", output: "All is well with this part.\n".repeat(20) };
  return { type: "tool_call", callId, name: "Bash", detail, status: "completed", error: null };
}

function makeSchedule(world: World, index: number, runs: number, cwd: string): void {
  const target = { type: "new-agent" as const, config: { provider: "scripted", cwd } };
  // The index is the minute, which spreads twenty schedules from 3:00 to 3:19. Cron minutes end at
  // 59, so there can be no more than sixty.
  const cadence = { type: "cron" as const, expression: `${index} 3 * * *` };
  const schedule = world.schedules.create({ prompt: "Look after the dependencies", cadence, target });
  // From the oldest to the newest: 100 runs begin a hundred days ago and end with yesterday's.
  for (let age = runs; age > 0; age -= 1) {
    const startedAt = new Date(Date.now() - age * day).toISOString();
    const run = { id: newId(), scheduledFor: startedAt, startedAt, agentId: null, error: null };
    schedule.beginRun({ ...run, status: "running", endedAt: null, output: null }, false);
    // The same run under the same id, now finished at the very moment it started.
    schedule.changeRun({ ...run, status: "succeeded", endedAt: startedAt, output: "Nothing new" });
  }
}

/** Those that were put away: two a day. */
async function copyWorkspaces(home: string, id: string, days: number): Promise<void> {
  const path = join(home, "workspaces.json");
  const known = JSON.parse(await readFile(path, "utf8")) as Workspace[];
  const first = known.find((workspace) => workspace.id === id)!;
  const past = Array.from({ length: 2 * days }, (_, index): Workspace => {
    // Half a day apart: index 0 is archived now, index 3 was 36 hours ago.
    const archivedAt = new Date(Date.now() - (index * day) / 2).toISOString();
    // Only the entry is made. The numbered directory keeps the paths distinct, but no folder is
    // created for it.
    return { ...first, id: newId(), directory: `${first.directory}-${index}`, isWorktree: true, archivedAt };
  });
  await writeFile(path, JSON.stringify([...known, ...past]));
}

async function copyAgent(folder: string, id: string, count: number): Promise<void> {
  const timeline = await readFile(join(folder, id, "timeline.jsonl"), "utf8");
  const file = JSON.parse(await readFile(join(folder, id, "agent.json"), "utf8")) as AgentFile;
  const copy = async (index: number) => {
    // Index 16 lies exactly one day back. The sixty that stay open are thus the latest, reaching
    // back 88.5 hours.
    const age = (index * day) / agentsADay;
    // Moves every time by the same age, so the distances within a conversation stay as they were.
    const earlier = (time: string) => new Date(Date.parse(time) - age).toISOString();
    const { createdAt, updatedAt, lastUserMessageAt } = file.agent;
    const agent: AgentSnapshotPayload = {
      ...file.agent,
      id: newId(),
      title: `Tidy up ${index}`,
      createdAt: earlier(createdAt),
      updatedAt: earlier(updatedAt),
      lastUserMessageAt: earlier(lastUserMessageAt!),
      archivedAt: index < openAgents ? null : earlier(updatedAt),
    };
    // The folder must exist before the two files are written, and the new id keeps it apart from
    // the other copies.
    const own = join(folder, agent.id);
    await mkdir(own);
    // Works on the raw text, which spares parsing each line, but relies on there being no space
    // after the colon. The ids within the conversation stay the same in each copy.
    const moved = timeline.replaceAll(/"timestamp":"([^"]+)"/g, (_, time: string) => `"timestamp":"${earlier(time)}"`);
    await writeFile(join(own, "timeline.jsonl"), moved);
    await writeFile(join(own, "agent.json"), JSON.stringify({ ...file, agent }, null, 2));
  };
  // In batches, so that thousands of copies do not hold their files open all at once. With 5840
  // the last batch has 40.
  const atOnce = 50;
  for (let first = 0; first < count; first += atOnce)
    await Promise.all(Array.from({ length: Math.min(atOnce, count - first) }, (_, index) => copy(first + index)));
}

/** By hand: a folder for the data, and a number of days. */
if (import.meta.main) {
  const [home = "", days = "365"] = process.argv.slice(2);
  await mkdir(home, { recursive: true });
  console.log(await fillHost(home, { days: Number(days), files: 100_000, workspaces: 40 }));
}
