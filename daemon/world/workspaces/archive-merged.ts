import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { World } from "../world.ts";
import { archiveWorkspace } from "./archive-workspace.ts";

/**
 * From now on puts worktrees away whose change request gets merged, where the host's settings say so. One with work that
 * is not committed stays, and one in which an agent is at work.
 */
export function archiveMerged(world: World): void {
  const { forge, checkouts, config, workspaces, agents } = world;
  /** Only those that were seen open are archived when they are merged: what was merged before, the person has kept. */
  const open = new Set<string>();

  async function putAway(cwd: string): Promise<void> {
    await checkouts.refresh(cwd);
    if (checkouts.get(cwd)?.isDirty !== false) return;
    for (const { id, workspaceDirectory } of workspaces.directory.entries) {
      if (workspaceDirectory !== cwd || !workspaces.get(id).isWorktree) continue;
      if (!agents.inWorkspace(id).some(({ snapshot }) => snapshot.activeTurn)) await archiveWorkspace(world, id);
    }
  }

  forge.changes.add((cwd) => {
    const request = forge.get(cwd)?.status;
    if (!request) return;
    if (!request.isMerged) open.add(cwd);
    else if (open.delete(cwd) && config.value.autoArchiveAfterMerge) {
      putAway(cwd).catch((error: unknown) => console.warn(`[Workspaces] ${cwd} stays. ${toErrorMessage(error)}`));
    }
  });
}
