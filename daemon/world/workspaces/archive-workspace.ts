import { stat } from "node:fs/promises";
import type { WorkspaceRecoveryState } from "../../../src/protocol/workspace-records.ts";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { git } from "../checkouts/git.ts";
import { bringBackWork, keepWork } from "../checkouts/keep-work.ts";
import type { World } from "../world.ts";

/**
 * Puts a workspace away, with its agents, and ends its terminals and its setup. A worktree is removed, unless it is to
 * stay; every other folder stays.
 */
export async function archiveWorkspace(world: World, id: string, removesWorktree = true): Promise<string> {
  const { workspaces, agents, terminals, setups } = world;
  const archivedAt = new Date().toISOString();
  const { isWorktree } = workspaces.get(id);
  workspaces.beginArchiving(id, archivedAt);
  for (const agent of agents.inWorkspace(id)) agent.archive(archivedAt);
  terminals.close({ workspaceId: id });
  await setups.stop(id);
  if (isWorktree && removesWorktree) await removeWorktree(world, id);
  await workspaces.change(id, { archivedAt });
  return archivedAt;
}

/** What is not committed is kept in the repository first. Where that can't be done, the folder stays. */
async function removeWorktree({ workspaces, projects, checkouts }: World, id: string): Promise<void> {
  const { directory, projectId, branch, archivedAt } = workspaces.get(id);
  const isShared = workspaces.directory.entries.some(
    (other) => other.id !== id && other.workspaceDirectory === directory,
  );
  // Of an archived one everything is kept already, and a second look would find less.
  if (isShared || archivedAt) return;
  try {
    await keepWork(directory, id);
    await workspaces.change(id, { branch: checkouts.get(directory)?.branch ?? branch }); // It may be another one by now.
    await git(projects.get(projectId).root, ["worktree", "remove", "--force", directory]);
  } catch (error) {
    console.warn(`[Workspaces] ${directory} stays. ${toErrorMessage(error)}`);
  }
}

/** Whether it can be had back, and what that takes. */
export async function inspectRecovery({ workspaces }: World, workspaceId: string): Promise<WorkspaceRecoveryState> {
  const { archivedAt, directory, branch, isWorktree, title } = workspaces.get(workspaceId);
  const unavailable = { kind: "unavailable" as const, workspaceId };
  if (!archivedAt) return { ...unavailable, reason: "not_archived", message: "This workspace is not archived." };
  const hasFolder = await stat(directory).then(
    () => true,
    () => false,
  );
  if (!hasFolder && !(isWorktree && branch)) {
    return { ...unavailable, reason: "folder_missing", message: `The folder ${directory} is gone.` };
  }
  const action = hasFolder ? "unarchive" : "restore";
  return { kind: "recoverable", workspaceId, workspaceName: title ?? branch ?? directory, action, branch };
}

/** Brings it back with the agents that were put away with it, and its worktree if that is gone. */
export async function restoreWorkspace(world: World, id: string): Promise<void> {
  const { workspaces, projects, agents, setups } = world;
  const state = await inspectRecovery(world, id);
  if (state.kind === "unavailable") throw new Error(state.message);
  const { projectId, directory, branch, archivedAt, isWorktree } = workspaces.get(id);
  if (state.action === "restore" && branch) {
    const { root } = projects.get(projectId);
    await git(root, ["worktree", "prune"]);
    await git(root, ["worktree", "add", "--quiet", directory, branch]);
  }
  if (isWorktree) await bringBackWork(directory, id);
  for (const agent of agents.inWorkspace(id)) {
    if (agent.snapshot.archivedAt === archivedAt) agent.change({ archivedAt: null });
  }
  await workspaces.readCheckout(id); // Before anybody sees it again.
  await workspaces.change(id, { archivedAt: null });
  if (state.action === "restore") setups.start(id);
}
