import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";

/**
 * The workspaces that the person is archiving right now, by their keys. They stay out of sight, whatever the host still
 * says.
 */
const workspaceArchives = new Map<string, WorkspacePlace & { isAnswered?: boolean }>();

/** To be called before the workspace is hidden; until its host has removed it, or the archiving has failed. */
export function markWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  if (key) workspaceArchives.set(key, { ...workspace });
}

/** The host has said that it is done. Its word that the workspace is gone may be still on its way, or get lost. */
export function noteWorkspaceArchived(workspace: WorkspacePlace): void {
  const archive = workspaceArchives.get(buildWorkspaceTabPersistenceKey(workspace) ?? "");
  if (archive) archive.isAnswered = true;
}

export function clearWorkspaceArchivePending(workspace: WorkspacePlace): void {
  workspaceArchives.delete(buildWorkspaceTabPersistenceKey(workspace) ?? "");
}

export function isWorkspaceArchivePending(workspace: WorkspacePlace): boolean {
  return workspaceArchives.has(buildWorkspaceTabPersistenceKey(workspace) ?? "");
}

/** The workspaces of a host that are marked and that its whole list, read anew, has no more: their removal was missed. */
export function findArchivedUnnoticed(serverId: string, listed: ReadonlyMap<string, unknown>): string[] {
  return [...workspaceArchives.values()]
    .filter((workspace) => workspace.serverId === serverId && !listed.has(workspace.workspaceId))
    .map(({ workspaceId }) => workspaceId);
}

/** Those that their host has archived. Should a list that is asked for from now on have them, they were restored. */
export function findAnsweredArchives(serverId: string): WorkspacePlace[] {
  return [...workspaceArchives.values()].filter((workspace) => workspace.serverId === serverId && workspace.isAnswered);
}
