import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { World } from "../world.ts";
import { restoreWorkspace } from "./archive-workspace.ts";
import type { Project } from "./projects.ts";

/** The project of a folder. One that was removed comes back with the workspaces and agents that went with it. */
export async function addProject(world: World, folder: string): Promise<Project> {
  const project = await world.projects.add(folder);
  for (const { id, archivedAt } of world.workspaces.inProject(project.id)) {
    if (!archivedAt || archivedAt !== project.removedAt) continue;
    await restoreWorkspace(world, id).catch((error: unknown) =>
      console.warn(`[Workspaces] ${id} stays archived. ${toErrorMessage(error)}`),
    );
  }
  return project;
}
