import { createDeferred } from "../../../src/base/deferred.ts";
import { newId } from "../../../src/base/random.ts";
import { AgentSessionConfigSchema } from "../../../src/protocol/agent-session-config.ts";
import type { ScheduleNewAgentConfig, ScheduleSummary } from "../../../src/protocol/schedule-records.ts";
import type { AgentStreamEvent } from "../../../src/protocol/stream-events.ts";
import { resolveScheduleTitle } from "../../../src/protocol/schedule-words.ts";
import type { Agent } from "../agents/agent.ts";
import { makeAgent } from "../agents/make-agent.ts";
import { findFreshBase } from "../checkouts/find-fresh-base.ts";
import { archiveWorkspace } from "../workspaces/archive-workspace.ts";
import { isSomeoneThere } from "../workspaces/is-someone-there.ts";
import { makeWorkspace, openWorkspace, toSlug, type WorkspaceSource } from "../workspaces/make-workspace.ts";
import { makeWorkspaceId } from "../workspaces/workspace.ts";
import type { World } from "../world.ts";
import type { BegunRun, NoteWorkspace, Obstacle, RunEnd, ScheduleRunner } from "./schedules.ts";

/** Of what an agent says at the end of a run, in characters. */
const longestOutput = 500;
/** The same of its title, in the name of a run's branch. */
const longestBranch = 40;

/** How long a run's agent stays in any case, in milliseconds: a message may wait on somebody's device for its end. */
const farewell = 5000;

type TurnEnd = RunEnd & { isCanceled?: boolean };

/** Has agents carry out the runs: one that is there already, or a new one each time. */
export function createScheduleRunner(world: World): ScheduleRunner {
  return {
    findObstacle: ({ target }) => (target.type === "agent" ? findObstacle(world, target.agentId) : null),
    begin: ({ target, ...schedule }, note) =>
      target.type === "agent"
        ? promptAgent(world, target.agentId, schedule.prompt)
        : startAgent(world, target.config, { target, ...schedule }, note),
    followAgents: (call) =>
      world.agents.directory.subscribe(({ entry, previous }) => {
        // A new message ends one turn and begins another at once: the agent is not free in between.
        if (previous?.activeTurn && !entry?.activeTurn) setImmediate(call);
      }),
  };
}

/** An agent is never interrupted, also while it waits for an answer. */
function findObstacle({ agents }: World, agentId: string): Obstacle | null {
  const agent = agents.directory.get(agentId);
  if (agents.unreadable.has(agentId)) return { kind: "away", message: "The agent of this heartbeat can't be read." };
  if (!agent) return { kind: "gone", message: "The agent of this heartbeat is gone." };
  if (agent.archivedAt) return { kind: "away", message: "The agent of this heartbeat is archived." };
  return agent.activeTurn ? { kind: "busy", message: "The agent is at work. Try again when it has finished." } : null;
}

async function promptAgent(world: World, agentId: string, text: string): Promise<BegunRun> {
  const agent = world.agents.get(agentId);
  const { ended, stop } = followNextTurn(world, agentId);
  try {
    await agent.prompt({ text, messageId: newId() });
  } catch (error) {
    stop();
    throw error;
  }
  return { agentId, workspaceId: agent.snapshot.workspaceId, ended };
}

async function startAgent(
  world: World,
  config: ScheduleNewAgentConfig,
  schedule: ScheduleSummary,
  note: NoteWorkspace,
): Promise<BegunRun> {
  const { cwd, isolation, archiveOnFinish, ...agentConfig } = config;
  const title = resolveScheduleTitle(schedule);
  const isIsolated = isolation === "worktree";
  const id = makeWorkspaceId();
  if (isIsolated) note(id);
  const workspace = isIsolated
    ? await makeWorkspace(world, await planRun(cwd, title), { title, id })
    : await openWorkspace(world, cwd);
  const agentId = newId();
  const { ended, stop } = followNextTurn(world, agentId);
  const putAway = () => (isIsolated ? archiveWorkspace(world, workspace.id) : undefined);
  try {
    const folder = isIsolated ? workspace.workspaceDirectory : cwd;
    const session = AgentSessionConfigSchema.parse({
      ...agentConfig,
      cwd: folder,
      title: schedule.name ?? config.title,
    });
    const wanted = { agentId, config: session, initialPrompt: schedule.prompt, labels: {} };
    await makeAgent(world, workspace, wanted, { messageId: newId() }, () => {});
  } catch (error) {
    stop();
    await putAway(); // No agent leads to its workspace.
    throw error;
  }
  if (archiveOnFinish) archiveAfter(ended, world, agentId, isIsolated);
  return { agentId, workspaceId: workspace.id, ended };
}

/** Puts an agent away when the turn is over that it begins next, unless somebody has use for it by then. */
export function archiveWhenDone(world: World, agentId: string): void {
  archiveAfter(followNextTurn(world, agentId).ended, world, agentId, false);
}

function archiveAfter(ended: Promise<TurnEnd>, world: World, agentId: string, isIsolated: boolean): void {
  void ended
    .then(async (end) => {
      if (!end.isCanceled) await tidyUp(world, agentId, isIsolated);
    })
    .catch((error: unknown) => console.warn(`[Agents] ${agentId} could not be put away.`, error));
}

/** Puts the worktrees away of runs that the daemon's end has cut off before they had an agent, which would lead to them. */
export async function clearUnbegunRuns(world: World): Promise<void> {
  for (const { workspaceId, agentId } of world.schedules.cutOff) {
    // One that can't be read at this start is in no workspace, and has its worktree all the same.
    if (agentId || !workspaceId || !world.workspaces.has(workspaceId)) continue;
    if (world.agents.inWorkspace(workspaceId).length > 0) continue;
    await archiveWorkspace(world, workspaceId).catch((error: unknown) => console.error("[Schedules]", error));
  }
}

/** Not from whatever is checked out: that may be half done, or a week old. */
async function planRun(cwd: string, title: string): Promise<WorkspaceSource> {
  return { kind: "worktree", cwd, worktreeSlug: nameBranch(title), baseBranch: await findFreshBase(cwd) };
}

/** Nothing for a title without letters. */
function nameBranch(title: string): string | undefined {
  return toSlug(title.slice(0, longestBranch)).replaceAll(/^-+|-+$/g, "") || undefined;
}

/** Also takes a worktree away that was made for the run, unless other agents use it by now. */
async function tidyUp(world: World, agentId: string, isIsolated: boolean): Promise<void> {
  await world.pace.wait(farewell);
  const agent = world.agents.get(agentId);
  const { workspaceId = "", activeTurn } = agent.snapshot;
  // A person has given the agent more to do, or may be about to, so it stays. Their terminals only go with a worktree.
  const isNeeded = isIsolated ? isSomeoneThere(world, workspaceId) : world.presence.isShown(agentId);
  if (activeTurn || isNeeded) return;
  const others = world.agents
    .inWorkspace(workspaceId)
    .filter(({ id, snapshot }) => id !== agentId && !snapshot.archivedAt);
  if (isIsolated && others.length === 0) await archiveWorkspace(world, workspaceId);
  else await world.agents.archive([agent], new Date().toISOString());
}

/** How the turn ends that the agent begins next, whatever else it is told meanwhile. */
function followNextTurn({ agents }: World, agentId: string): { ended: Promise<TurnEnd>; stop: () => void } {
  const { promise: ended, resolve } = createDeferred<TurnEnd>();
  let turnId: string | undefined;
  const stop = agents.news.add((news) => {
    if (news.agentId !== agentId || news.kind !== "event") return;
    const { event } = news;
    if (event.type === "turn_started") turnId ??= event.turnId;
    const end = "turnId" in event && event.turnId === turnId ? describeEnd(event) : null;
    if (!end) return;
    stop();
    resolve(end.status === "succeeded" ? { ...end, output: describeOutput(agents.get(agentId)) } : end);
  });
  return { ended, stop };
}

/** Nothing for an event that ends no turn. */
function describeEnd(event: AgentStreamEvent): TurnEnd | null {
  if (event.type === "turn_completed") return { status: "succeeded", output: null, error: null };
  if (event.type === "turn_failed") return { status: "failed", output: null, error: event.error };
  if (event.type === "turn_canceled") return { status: "failed", output: null, error: event.reason, isCanceled: true };
  return null;
}

const describeOutput = ({ lastMessage }: Agent) => lastMessage?.slice(0, longestOutput) ?? null;
