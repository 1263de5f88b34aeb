import type { Workspace } from "./workspace.ts";

/**
 * What the commands get that make a worktree ready for work, or end it. A new worktree has only what is committed: what
 * else it needs, such as an ".env", lies in the project's own folder.
 */
export function describeWorktree(projectRoot: string, { directory, branch }: Pick<Workspace, "directory" | "branch">) {
  return { RUVAK_PROJECT: projectRoot, RUVAK_WORKTREE: directory, RUVAK_BRANCH: branch ?? "" };
}
