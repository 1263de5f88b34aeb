import { existsSync } from "node:fs";
import { rm, stat } from "node:fs/promises";
import { join } from "node:path";
import type { WorkspaceRecoveryState } from "../../../src/protocol/workspace-records.ts";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { git } from "../checkouts/git.ts";
import { bringBackWork, keepWork } from "../checkouts/keep-work.ts";
import type { World } from "../world.ts";
import { runTeardown } from "./run-teardown.ts";
import type { Workspace } from "./workspace.ts";

type Archiving = NonNullable<Workspace["archiving"]>;

/**
 * Puts a workspace away, with its agents, and ends its terminals and its setup. A worktree is removed, unless it is to
 * stay; every other folder stays. Gives the moment, by which its agents are found again.
 */
export async function archiveWorkspace(world: World, id: string, removesWorktree = true): Promise<string> {
  const { archivings } = world.workspaces;
  const { archivedAt, archiving } = world.workspaces.get(id);
  if (archivedAt) return archivedAt;
  const begun = archiving ?? { at: new Date().toISOString(), removesWorktree, isWorkKept: false };
  // A second request meanwhile waits for the same run: a second look at a folder that is half gone would find less to
  // keep.
  const running = archivings.get(id) ?? archive(world, id, begun).finally(() => archivings.delete(id));
  archivings.set(id, running);
  return running;
}

/** Goes on with what the daemon's end has cut short. */
export async function finishArchiving(world: World): Promise<void> {
  for (const id of world.workspaces.halfArchived) {
    await archiveWorkspace(world, id).catch((error: unknown) => console.error(`[Workspaces] ${id}:`, error));
  }
}

async function archive(world: World, id: string, archiving: Archiving): Promise<string> {
  const { workspaces, agents, terminals, setups } = world;
  await workspaces.beginArchiving(id, archiving);
  try {
    await agents.archive(agents.inWorkspace(id), archiving.at);
  } catch (error) {
    workspaces.endArchiving(id, null);
    throw error;
  }
  // From here on there is no way back, and nothing that the next start could not bring to its end.
  terminals.close({ workspaceId: id });
  await setups.stop(id);
  if (workspaces.get(id).isWorktree && archiving.removesWorktree) await removeWorktree(world, id, archiving);
  workspaces.endArchiving(id, archiving.at);
  return archiving.at;
}

/** What is not committed is kept in the repository first. Where that can't be done, the folder stays. */
async function removeWorktree({ workspaces, projects }: World, id: string, archiving: Archiving) {
  const { directory, projectId } = workspaces.get(id);
  const isShared = workspaces.directory.entries.some(
    (other) => other.id !== id && other.workspaceDirectory === directory,
  );
  if (isShared) return;
  const { root } = projects.get(projectId);
  try {
    if (archiving.isWorkKept) {
      // Its removal was cut short. Where git still knows the folder, someone may have gone on in it since, so it stays.
      if (existsSync(join(directory, ".git"))) return;
      await rm(directory, { recursive: true, force: true });
      await git(root, ["worktree", "prune"]);
      return;
    }
    const branch = await keepWork(directory, id); // It may be another one by now.
    await workspaces.change(id, { branch, archiving: { ...archiving, isWorkKept: true } });
    await runTeardown(directory); // Only now: what it changes or removes is kept already.
    await git(root, ["worktree", "remove", "--force", directory]);
  } catch (error) {
    console.warn(`[Workspaces] ${directory} stays. ${toErrorMessage(error)}`);
  }
}

/** Whether it can be had back, and what that takes. */
export async function inspectRecovery({ workspaces }: World, workspaceId: string): Promise<WorkspaceRecoveryState> {
  const unavailable = { kind: "unavailable" as const, workspaceId };
  if (!workspaces.has(workspaceId))
    return { ...unavailable, reason: "not_found", message: "This host has no such workspace." };
  const { archivedAt, directory, branch, isWorktree, title } = workspaces.get(workspaceId);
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
  // Its project may have gone and come back meanwhile: the folder would still be there, and be removed when it is in use.
  await workspaces.archivings.get(id)?.catch(() => {});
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
