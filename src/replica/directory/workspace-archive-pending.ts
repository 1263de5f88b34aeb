import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";

/**
 * The workspaces that the person is archiving right now, by their keys. They stay out of sight, whatever the host still
 * says.
 */
const workspaceArchives = new Map<string, WorkspacePlace>();

/** To be called before the workspace is hidden; until its host has removed it, or the archiving has failed. */
export function markWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  if (key) workspaceArchives.set(key, workspace);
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
