import { toErrorMessage } from "../../../src/base/error-message.ts";
import { asIsNow } from "../forge/forge.ts";
import type { World } from "../world.ts";
import { archiveWorkspace } from "./archive-workspace.ts";
import { isSomeoneThere } from "./is-someone-there.ts";
import type { Workspace } from "./workspace.ts";

/** How often it is looked whether somebody has left a merged worktree, in milliseconds. */
const pause = 60_000;

/**
 * From now on puts worktrees away whose change request gets merged, where the host's settings say so. One with work that
 * is not committed, or in which an agent or a person is at work, goes when that is over.
 */
export function archiveMerged(world: World): void {
  const { forge, checkouts, config, workspaces, agents } = world;

  /** Merged worktrees with somebody in them, each with one timer, however often something changes there. */
  const inUse = new Set<string>();

  const isAtWork = (id: string) => agents.inWorkspace(id).some(({ snapshot }) => snapshot.activeTurn);

  async function putAway({ id, directory }: Workspace): Promise<void> {
    if (isSomeoneThere(world, id)) return lookAgain(id);
    await checkouts.refresh(directory);
    if (checkouts.get(directory)?.isDirty !== false || isAtWork(id)) return;
    const { authState, status } = await forge.read(directory, asIsNow);
    if (authState !== "authenticated") return; // Nobody else can say so.
    // Since then the person may have committed more, begun something else in it, or switched this off.
    const isMerged = status?.isMerged && config.value.autoArchiveAfterMerge;
    if (!isMerged) await workspaces.change(id, { isMerged: undefined });
    else if (!isAtWork(id)) await archiveWorkspace(world, id);
  }

  function lookAgain(id: string): void {
    if (inUse.has(id)) return;
    inUse.add(id);
    setTimeout(() => {
      inUse.delete(id);
      putAwayMerged((workspace) => workspace.id === id);
    }, pause).unref();
  }

  function putAwayMerged(isWanted: (workspace: Workspace) => boolean): void {
    for (const { id } of workspaces.directory.entries) {
      const workspace = workspaces.get(id);
      if (!workspace.isMerged || workspace.archiving || !isWanted(workspace)) continue;
      putAway(workspace).catch((error: unknown) => console.warn(`[Workspaces] ${id} stays. ${toErrorMessage(error)}`));
    }
  }

  /** Notes a request that is open, and a merge of the one that was open before. */
  async function noteRequest(cwd: string): Promise<void> {
    const { authState, status } = forge.get(cwd) ?? {};
    if (authState !== "authenticated" || !status) return;
    for (const { id, workspaceDirectory } of workspaces.directory.entries) {
      if (!workspaces.has(id)) continue; // Removed since this began.
      const { isWorktree, openRequest } = workspaces.get(id);
      if (workspaceDirectory !== cwd || !isWorktree) continue;
      const isOpen = status.state === "open";
      if (isOpen && openRequest !== status.number) await workspaces.change(id, { openRequest: status.number });
      if (!status.isMerged || openRequest !== status.number) continue;
      await workspaces.change(id, {
        openRequest: undefined,
        isMerged: config.value.autoArchiveAfterMerge || undefined,
      });
    }
    putAwayMerged(({ directory }) => directory === cwd);
  }

  forge.changes.add((cwd) => {
    noteRequest(cwd).catch((error: unknown) => console.warn(`[Workspaces] ${cwd} stays. ${toErrorMessage(error)}`));
  });
  checkouts.changes.add((cwd) => putAwayMerged(({ directory }) => directory === cwd));
  agents.directory.subscribe(({ entry, previous }) => {
    if (!previous?.activeTurn || entry?.activeTurn) return;
    // A new message ends one turn and begins another at once: the agent is not free in between.
    setImmediate(() => putAwayMerged(({ id }) => id === previous.workspaceId));
  });
  putAwayMerged(() => true);
}
