import type { Terminals } from "../terminals/terminals.ts";
import { readWorktreeTerminals } from "./project-config.ts";
import type { Workspaces } from "./workspaces.ts";

/**
 * Opens the terminals that a project wants in each of its worktrees; for when that is ready for work. Those that are open
 * already stay as they are: a worktree can be made ready more than once.
 */
export async function openWorktreeTerminals(
  workspaceId: string,
  { workspaces, terminals }: { workspaces: Workspaces; terminals: Terminals },
): Promise<void> {
  const { directory: cwd } = workspaces.get(workspaceId);
  const open = terminals.list({ workspaceId }).map(({ name }) => name);
  for (const { name, command = "" } of await readWorktreeTerminals(cwd)) {
    if (open.includes(name)) continue;
    // Typed into the shell, so that it can be stopped and started again there.
    await terminals.create({ name, cwd, workspaceId, projectsLine: command });
  }
}
