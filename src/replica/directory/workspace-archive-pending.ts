import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";

/**
 * The keys of the workspaces that the person is archiving right now. They stay out of sight, whatever the host still
 * says.
 */
const workspaceArchives = new Set<string>();

/** To be called before the workspace is hidden; until its host has removed it, or the archiving has failed. */
export function markWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  if (key) workspaceArchives.add(key);
}

export function clearWorkspaceArchivePending(workspace: WorkspacePlace): void {
  workspaceArchives.delete(buildWorkspaceTabPersistenceKey(workspace) ?? "");
}

export function isWorkspaceArchivePending(workspace: WorkspacePlace): boolean {
  return workspaceArchives.has(buildWorkspaceTabPersistenceKey(workspace) ?? "");
}
