import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { World } from "../world.ts";
import { archiveWorkspace } from "./archive-workspace.ts";
import type { Workspace } from "./workspace.ts";

/**
 * From now on puts worktrees away whose change request gets merged, where the host's settings say so. One with work that
 * is not committed, or in which an agent is at work, goes when that is over.
 */
export function archiveMerged(world: World): void {
  const { forge, checkouts, config, workspaces, agents } = world;
  /** Only those that were seen open are archived when they are merged: what was merged before, the person has kept. */
  const open = new Set<string>();

  const isAtWork = (id: string) => agents.inWorkspace(id).some(({ snapshot }) => snapshot.activeTurn);

  async function putAway({ id, directory }: Workspace): Promise<void> {
    await checkouts.refresh(directory);
    if (checkouts.get(directory)?.isDirty !== false || isAtWork(id)) return;
    // Since then the person may have begun something else in it, or switched this off.
    const isMerged = (await forge.read(directory)).status?.isMerged && config.value.autoArchiveAfterMerge;
    if (!isMerged) await workspaces.change(id, { isMerged: undefined });
    else if (!isAtWork(id)) await archiveWorkspace(world, id);
  }

  function putAwayMerged(isWanted: (workspace: Workspace) => boolean): void {
    for (const { id } of workspaces.directory.entries) {
      const workspace = workspaces.get(id);
      if (!workspace.isMerged || workspace.archiving || !isWanted(workspace)) continue;
      putAway(workspace).catch((error: unknown) => console.warn(`[Workspaces] ${id} stays. ${toErrorMessage(error)}`));
    }
  }

  async function markMerged(cwd: string): Promise<void> {
    for (const { id, workspaceDirectory } of workspaces.directory.entries) {
      if (workspaceDirectory === cwd && workspaces.get(id).isWorktree) await workspaces.change(id, { isMerged: true });
    }
    putAwayMerged(({ directory }) => directory === cwd);
  }

  forge.changes.add((cwd) => {
    const request = forge.get(cwd)?.status;
    if (!request) return;
    if (!request.isMerged) open.add(cwd);
    else if (open.delete(cwd) && config.value.autoArchiveAfterMerge) {
      markMerged(cwd).catch((error: unknown) => console.warn(`[Workspaces] ${cwd} stays. ${toErrorMessage(error)}`));
    }
  });
  checkouts.changes.add((cwd) => putAwayMerged(({ directory }) => directory === cwd));
  agents.directory.subscribe(({ entry, previous }) => {
    if (!previous?.activeTurn || entry?.activeTurn) return;
    // A new message ends one turn and begins another at once: the agent is not free in between.
    setImmediate(() => putAwayMerged(({ id }) => id === previous.workspaceId));
  });
  putAwayMerged(() => true);
}
