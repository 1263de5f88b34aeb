import { stat } from "node:fs/promises";
import type { WorkspaceRecoveryState } from "../../../src/protocol/workspace-records.ts";
import { git } from "../checkouts/git.ts";
import type { World } from "../world.ts";

/** Puts a workspace away, with its agents, and ends its terminals and its setup. Its folder stays. */
export async function archiveWorkspace({ workspaces, agents, terminals, setups }: World, id: string): Promise<string> {
  const archivedAt = new Date().toISOString();
  for (const agent of agents.inWorkspace(id)) agent.archive(archivedAt);
  terminals.close({ workspaceId: id });
  void setups.stop(id);
  await workspaces.change(id, { archivedAt });
  return archivedAt;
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
  const { projectId, directory, branch, archivedAt } = workspaces.get(id);
  if (state.action === "restore" && branch) {
    const { root } = projects.get(projectId);
    await git(root, ["worktree", "prune"]);
    await git(root, ["worktree", "add", "--quiet", directory, branch]);
  }
  for (const agent of agents.inWorkspace(id)) {
    if (agent.snapshot.archivedAt === archivedAt) agent.change({ archivedAt: null });
  }
  await workspaces.readCheckout(id); // Before anybody sees it again.
  await workspaces.change(id, { archivedAt: null });
  if (state.action === "restore") setups.start(id);
}
