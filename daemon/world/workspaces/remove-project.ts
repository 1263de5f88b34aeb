import { resolve } from "node:path";
import { findRoots } from "../checkouts/read-checkout.ts";
import type { World } from "../world.ts";
import type { Project } from "./projects.ts";

/** Takes it off the list, with its workspaces and their agents, and gives the workspaces' ids. All folders stay. */
export async function removeProject(world: World, projectId: string): Promise<string[]> {
  const { projects, workspaces, agents, terminals, setups } = world;
  await pauseSchedules(world, projects.get(projectId));
  const removedAt = new Date().toISOString();
  await agents.archive(
    workspaces.inProject(projectId).flatMap(({ id }) => agents.inWorkspace(id)),
    removedAt,
  );
  const inside = workspaces.inProject(projectId);
  // The project goes first, so that clients learn with the last workspace that it is gone.
  await workspaces.remove(inside, removedAt, projects.remove(projectId, removedAt));
  for (const { id } of inside) {
    terminals.close({ workspaceId: id });
    void setups.stop(id);
  }
  return inside.map(({ id }) => id);
}

/** The next run would bring the project back, with all that has gone with it. Heartbeats rest with their agents. */
async function pauseSchedules({ schedules }: World, { root }: Project): Promise<void> {
  for (const { id, status, target } of schedules.summaries) {
    if (status !== "active" || target.type !== "new-agent") continue;
    const folder = resolve(target.config.cwd);
    const found = (await findRoots(folder))?.mainRoot ?? folder;
    if (found === root) schedules.pause(id);
  }
}
