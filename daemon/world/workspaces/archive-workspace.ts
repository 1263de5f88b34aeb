import { existsSync } from "node:fs";
import { rename } from "node:fs/promises";
import { join } from "node:path";
import type { WorkspaceRecoveryState } from "../../../src/protocol/workspace-records.ts";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { joinRun } from "../../../src/base/join-run.ts";
import { findCheckoutOf } from "../checkouts/branches.ts";
import { git } from "../checkouts/git.ts";
import { bringBackBranch, bringBackWork, keepWork } from "../checkouts/keep-work.ts";
import { forgetWorktree, removeWorktree } from "../checkouts/remove-worktree.ts";
import type { World } from "../world.ts";
import { runTeardown } from "./run-teardown.ts";
import type { Workspace } from "./workspace.ts";
import type { Workspaces } from "./workspaces.ts";
import { describeWorktree } from "./worktree-environment.ts";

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
  return joinRun(archivings, id, () => archive(world, id, begun));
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
  if (workspaces.get(id).isWorktree && archiving.removesWorktree) await clearFolder(world, id, archiving);
  workspaces.endArchiving(id, archiving.at);
  return archiving.at;
}

/** What is not committed is kept in the repository first. Where that can't be done, the folder stays. */
async function clearFolder({ workspaces, projects, setups }: World, id: string, archiving: Archiving) {
  const { directory, projectId } = workspaces.get(id);
  const isShared = workspaces.directory.entries.some(
    (other) => other.id !== id && other.workspaceDirectory === directory,
  );
  if (isShared) return;
  const project = projects.get(projectId);
  const { root } = project;
  try {
    if (archiving.isWorkKept) {
      // Its removal was cut short. Where git still knows the folder, someone may have gone on in it since, so it stays.
      if (existsSync(join(directory, ".git"))) return;
      await removeWorktree(root, directory);
      return;
    }
    const branch = await keepWork(directory, id); // It may be another one by now.
    await workspaces.change(id, { branch, archiving: { ...archiving, isWorkKept: true } });
    // Only now: what it changes or removes is kept already. Somebody else's code may have been merged since it was made.
    const isBlocked = setups.isBlocked(id) || (await setups.findBlockedSource(project, branch));
    if (!isBlocked) await runTeardown(directory, describeWorktree(root, { directory, branch }));
    await git(root, ["worktree", "remove", "--force", directory]);
  } catch (error) {
    console.warn(`[Workspaces] ${directory} stays. ${toErrorMessage(error)}`);
  }
}

/** For what a program that still ran has written where a worktree was. */
async function moveAside(directory: string): Promise<void> {
  const place = `${directory}-left-${Date.now()}`;
  await rename(directory, place);
  console.warn(`[Workspaces] What was left in ${directory} lies in ${place} now.`);
}

/** Whether it can be had back, and what that takes. */
export async function inspectRecovery({ workspaces }: World, workspaceId: string): Promise<WorkspaceRecoveryState> {
  const unavailable = { kind: "unavailable" as const, workspaceId };
  if (!workspaces.has(workspaceId))
    return { ...unavailable, reason: "not_found", message: "This host has no such workspace." };
  const { archivedAt, directory, branch, isWorktree, title } = workspaces.get(workspaceId);
  if (!archivedAt) return { ...unavailable, reason: "not_archived", message: "This workspace is not archived." };
  // What is left of a worktree without git's own file is no checkout.
  const hasFolder = existsSync(isWorktree ? join(directory, ".git") : directory);
  if (!hasFolder && !(isWorktree && branch)) {
    return { ...unavailable, reason: "folder_missing", message: `The folder ${directory} is gone.` };
  }
  const holder = findHolder(workspaces, workspaces.get(workspaceId), hasFolder);
  if (holder) {
    const name = holder.title ? `"${holder.title}", on the branch ${holder.branch}` : `${holder.branch}`;
    const message = `Its folder ${directory} is taken by the workspace ${name}. It can come back when that folder is gone.`;
    return { ...unavailable, reason: "folder_taken", message };
  }
  const action = hasFolder ? "unarchive" : "restore";
  return { kind: "recoverable", workspaceId, workspaceName: title ?? branch ?? directory, action, branch };
}

/**
 * Older versions gave several worktrees the same folder, one after the other. It is with the one that was there last, and
 * the others have to wait: their work would get mixed up.
 */
function findHolder(workspaces: Workspaces, wanted: Workspace, hasFolder: boolean): Workspace | undefined {
  const isLater = ({ archivedAt }: Workspace) =>
    archivedAt === null || (hasFolder && archivedAt > (wanted.archivedAt ?? ""));
  return workspaces
    .inProject(wanted.projectId)
    .find(
      (other) =>
        other.id !== wanted.id &&
        wanted.isWorktree &&
        other.isWorktree &&
        other.directory === wanted.directory &&
        isLater(other),
    );
}

/**
 * Brings it back with the agents that were put away with it, and its worktree if that is gone. Several who ask at once wait
 * for the same run.
 */
export function restoreWorkspace(world: World, id: string): Promise<void> {
  return joinRun(world.workspaces.restorings, id, () => restore(world, id));
}

async function restore(world: World, id: string): Promise<void> {
  const { workspaces, projects, agents, setups } = world;
  // An earlier archiving may still be at work, even if the project was removed and added again since. It would remove
  // the folder after the workspace has come back to it.
  await workspaces.archivings.get(id)?.catch(() => {});
  const state = await inspectRecovery(world, id);
  if (state.kind === "unavailable") throw new Error(state.message);
  const { projectId, directory, branch, archivedAt, isWorktree } = workspaces.get(id);
  if (state.action === "restore" && branch) {
    const project = projects.get(projectId);
    const { root } = project;
    if (existsSync(directory)) await moveAside(directory);
    await forgetWorktree(root, directory);
    const holder = await findCheckoutOf(root, branch);
    if (holder) {
      throw new Error(
        `Its branch is in use in ${holder}. Switch that folder to another branch, then press Retry: the run comes back with all its work.`,
      );
    }
    await bringBackBranch(root, id, branch);
    // Somebody else's code may have been merged into it since.
    const source = setups.isBlocked(id) ? undefined : await setups.findBlockedSource(project, branch);
    if (source) await setups.block({ id, directory, branch }, source);
    const options = { withoutHooks: setups.isBlocked(id) };
    await git(root, ["worktree", "add", "--quiet", directory, branch], options).catch((error: unknown) => {
      // Git leaves the folder where only a hook has failed, and that must not keep the work from coming back.
      if (!existsSync(directory)) throw error;
      console.warn(`[Workspaces] ${directory} is back, in spite of: ${toErrorMessage(error)}`);
    });
  }
  if (isWorktree) await bringBackWork(directory, id);
  for (const agent of agents.inWorkspace(id)) {
    if (agent.snapshot.archivedAt === archivedAt) agent.change({ archivedAt: null });
  }
  await workspaces.readCheckout(id); // Before anybody sees it again.
  await workspaces.change(id, { archivedAt: null, isMerged: undefined });
  if (state.action === "restore" && !setups.isBlocked(id)) setups.start(id);
}
