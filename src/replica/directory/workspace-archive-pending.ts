import { normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";

interface WorkspacePlace {
  serverId: string;
  workspaceId: string;
}

/** The workspaces that the person is archiving right now. They stay out of sight, whatever the host still says. */
const pendingArchives = new Set<string>();

/** Nothing when either id is blank. */
function pendingArchiveKey({ serverId, workspaceId }: WorkspacePlace): string | null {
  const [host, workspace] = [serverId.trim(), normalizeWorkspaceOpaqueId(workspaceId)];
  return host && workspace ? `${host}::${workspace}` : null;
}

/** To be called before the workspace is hidden; until its host has removed it, or the archiving has failed. */
export function markWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = pendingArchiveKey(workspace);
  if (key) pendingArchives.add(key);
}

export function clearWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = pendingArchiveKey(workspace);
  if (key) pendingArchives.delete(key);
}

export function isWorkspaceArchivePending(workspace: WorkspacePlace): boolean {
  const key = pendingArchiveKey(workspace);
  return key !== null && pendingArchives.has(key);
}
