import { buildWorkspaceTabPersistenceKey, normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";

/** What the explorer shows where it is no pane of the workspace. */
export interface CompactExplorerSidebarHostModel {
  serverId: string;
  workspaceId: string;
  persistenceKey: string;
  /** Empty until it is known. */
  workspaceRoot: string;
  isGit: boolean;
}

/** A workspace whose record is missing for a moment keeps what the previous model knew of it. */
export function resolveCompactExplorerSidebarHostModel({
  selection,
  workspace,
  previous,
}: {
  selection: { serverId: string; workspaceId: string } | null;
  workspace: { workspaceDirectory: string; isGit: boolean } | null;
  previous: CompactExplorerSidebarHostModel | null;
}): CompactExplorerSidebarHostModel | null {
  const serverId = selection?.serverId.trim();
  const workspaceId = normalizeWorkspaceOpaqueId(selection?.workspaceId);
  if (!serverId || !workspaceId) return null;
  const persistenceKey = buildWorkspaceTabPersistenceKey({ serverId, workspaceId });
  if (!persistenceKey) return null;
  const known = previous?.persistenceKey === persistenceKey ? previous : null;
  return {
    serverId,
    workspaceId,
    persistenceKey,
    workspaceRoot: workspace?.workspaceDirectory.trim() || known?.workspaceRoot || "",
    isGit: workspace?.isGit ?? known?.isGit ?? false,
  };
}
