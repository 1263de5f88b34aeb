import { existsSync } from "node:fs";
import { realpath } from "node:fs/promises";
import { join, sep } from "node:path";
import { newId } from "../../src/base/random.ts";
import type { Agent } from "../world/agents/agent.ts";
import { PastPace } from "../world/agents/pace.ts";
import type { World } from "../world/world.ts";
import { makeWorkspace, openWorkspace } from "../world/workspaces/make-workspace.ts";
import { addPlugins } from "./add-plugins.ts";
import { playedStates } from "./change-requests.ts";
import { playedCheckDetails, playTimelines } from "./forge-activity.ts";
import { changeEveryKindOfFile } from "./change-files.ts";
import { forgeItems } from "./forge-items.ts";
import { makeDinnerLog } from "./make-dinner-log.ts";
import { makePastSessions } from "./make-past-sessions.ts";
import { makeRepository } from "./make-repository.ts";
import { makeSchedules } from "./make-schedules.ts";
import { makeTrips } from "./make-trips.ts";
import { writeForgeFile } from "./played-forge/played-forge.ts";

const minute = 60 * 1000;

export const findDemoFolder = ({ home }: World) => join(home, "demo", "supper");

/** Tells which projects are the ones made here. */
export async function findDemoProjects({ home, projects }: World): Promise<(projectId: string) => boolean> {
  const folder = (await realpath(join(home, "demo"))) + sep;
  return (id) => projects.get(id).root.startsWith(folder);
}

/**
 * So that there is something to see at the first start: a small project with agents in every state at work in it, and a
 * folder without any. `workspaces` asks for more of them than these five, `pastSessions` for more than a few, and
 * `changedLines` for a large diff in one of them. Gives the agent that has just been set to work, unless all this was
 * there already.
 */
export async function makeDemo(
  world: World,
  workspaces = 0,
  pastSessions = 0,
  changedLines = 0,
): Promise<Agent | undefined> {
  const root = findDemoFolder(world);
  if (existsSync(root)) return undefined;
  const now = new Date();
  const forge = {
    authState: "authenticated" as const,
    items: forgeItems,
    states: playedStates,
    timelines: playTimelines(now),
    checkDetails: playedCheckDetails,
  };
  await Promise.all([makeRepository(root, now), writeForgeFile(world.home, forge)]);
  const { id: main, projectId } = await openWorkspace(world, root);
  const inWorktree = async (branchName: string) =>
    (await makeWorkspace(world, { kind: "worktree", projectId, branchName })).id;
  const more = Math.max(0, workspaces - 5);
  const [csvExport] = await Promise.all([
    inWorktree("csv-export"),
    makeTrips(world, join(root, "../trips"), more),
    makeDinnerLog(world, main), // Costs next to nothing here, while git is at work.
    makePastSessions(world, main, Math.max(pastSessions, 24)),
  ]);
  const handbook = await inWorktree("handbook");
  const upgrade = await inWorktree("newer-node");
  await changeEveryKindOfFile(world.workspaces.get(upgrade).directory, changedLines);

  const [, , explainer] = await Promise.all([
    tell(world, upgrade, 190, "scripted", "Can we upgrade anything? Look at what the project depends on."),
    tell(world, csvExport, 24, "scripted", "I'd like to put our dinners into a spreadsheet. Add a CSV export."),
    tell(world, main, 60 * 26, "scripted", "What does src/settle.js do, and does anything use it?"),
  ]);
  explainer.clearAttention(); // Its answer has been read.
  await makeSchedules(world, root, explainer.id);
  await begin(world, handbook, "scripted", "Write a handbook for whoever works on this next. Everything in one place.");
  const atWork = await begin(
    world,
    main,
    "scripted",
    "Three people split 10 euros, and a cent goes missing. Priya's test for it fails. Can you find out why, and mend it?",
  );

  await addPlugins(world, join(root, "../plugins"));
  await world.workspaces.change(main, { pinnedAt: now.toISOString() });
  await world.labels.assign(csvExport, { name: "For Friday", color: "amber" }, true);
  return atWork;
}

async function begin(world: World, workspaceId: string, provider: string, text: string, pace = world.pace) {
  const cwd = world.workspaces.get(workspaceId).directory;
  const agent = await world.agents.create(
    { id: newId(), config: { provider, cwd }, workspaceId, firstPrompt: text },
    pace,
  );
  await agent.prompt({ text, messageId: newId() });
  return agent;
}

/** Has an agent do in no time what it would have done some time ago, until it needs a person. */
async function tell(world: World, workspaceId: string, minutesAgo: number, provider: string, text: string) {
  const pace = new PastPace(new Date(Date.now() - minutesAgo * minute));
  const agent = await begin(world, workspaceId, provider, text, pace);
  await world.agents.whenSettled(agent.id);
  agent.pace = world.pace;
  return agent;
}
