import type { World } from "../world.ts";
import { readWorktreeTerminals } from "./project-config.ts";

type Surroundings = Pick<World, "setups" | "workspaces" | "terminals">;

/** From now on opens the terminals that a project wants in each of its worktrees, when that is ready for work. */
export function openWorktreeTerminals(world: Surroundings): void {
  world.setups.changes.add(({ workspaceId, status }) => {
    if (status !== "completed") return;
    openIn(workspaceId, world).catch((error: unknown) =>
      console.warn("[Workspaces] The terminals that ruvak.json names could not all be opened", error),
    );
  });
}

/** Those that are open already stay as they are: a worktree can be made ready more than once. */
async function openIn(workspaceId: string, { workspaces, terminals }: Surroundings): Promise<void> {
  const { directory: cwd } = workspaces.get(workspaceId);
  const open = terminals.list({ workspaceId }).map(({ name }) => name);
  for (const { name, command = "" } of await readWorktreeTerminals(cwd)) {
    if (open.includes(name)) continue;
    // Typed into the shell, so that it can be stopped and started again there.
    await terminals.create({ name, cwd, workspaceId, projectsLine: command });
  }
}
