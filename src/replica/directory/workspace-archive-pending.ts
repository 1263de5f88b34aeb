import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";

/** The workspaces that the person is archiving right now. They stay out of sight, whatever the host still says. */
const pendingArchives = new Set<string>();

/** To be called before the workspace is hidden; until its host has removed it, or the archiving has failed. */
export function markWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  if (key) pendingArchives.add(key);
}

export function clearWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  if (key) pendingArchives.delete(key);
}

export function isWorkspaceArchivePending(workspace: WorkspacePlace): boolean {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  return key !== null && pendingArchives.has(key);
}
