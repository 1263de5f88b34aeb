/** The one spelling of a workspace's id; nothing for a text without one. */
export function normalizeWorkspaceOpaqueId(id: string | null | undefined): string | null {
  return id?.trim() || null;
}

/** The one spelling of a directory: without closing slashes, except for the root of the disk. */
export function normalizeWorkspacePath(path: string | null | undefined): string | null {
  return path?.replace(/(?<=[^/\\:])[/\\]+$/, "") || null;
}

interface WorkspaceLookup {
  workspaces: ReadonlyMap<string, unknown> | null | undefined;
  workspaceId: string | null | undefined;
}

/** The key under which the map holds the workspace that an id from anywhere denotes. */
export function resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId }: WorkspaceLookup): string | null {
  const id = normalizeWorkspaceOpaqueId(workspaceId);
  if (!workspaces || !id) return null;
  if (workspaces.has(id)) return id;
  return workspaceId && workspaces.has(workspaceId) ? workspaceId : null;
}

export function resolveWorkspaceRouteId({ routeWorkspaceId }: { routeWorkspaceId: string | null | undefined }) {
  return normalizeWorkspaceOpaqueId(routeWorkspaceId);
}
