/** The one spelling of a workspace's id; nothing for a text without one. */
export function normalizeWorkspaceOpaqueId(id: string | null | undefined): string | null {
  return id?.trim() || null;
}

/** The one spelling of a directory: without closing slashes, except for the root of the disk. */
export function normalizeWorkspacePath(path: string | null | undefined): string | null {
  return path?.trim() ? path.replace(/(?<=[^/\\:])[/\\]+$/, "") : null;
}

export interface WorkspacePlace {
  serverId: string;
  workspaceId: string;
}

/**
 * The key of a workspace among those of all hosts. Both ids come from outside and may hold colons, so they can't be
 * read from the key for certain: where they are known, keep them beside it.
 */
export function buildWorkspaceKey({ serverId, workspaceId }: WorkspacePlace): string {
  return `${serverId.trim()}:${workspaceId.trim()}`;
}

/** The same for ids that may be blank: then there is no workspace, and nothing to keep for it. */
export function buildWorkspaceTabPersistenceKey(place: WorkspacePlace): string | null {
  return place.serverId.trim() && place.workspaceId.trim() ? buildWorkspaceKey(place) : null;
}

/** For code that has only the key: the one of these hosts that it most likely names. */
export function findServerIdOfWorkspaceKey(workspaceKey: string, serverIds: readonly string[]): string | undefined {
  const possible = serverIds.filter((serverId) => workspaceKey.startsWith(`${serverId}:`));
  return possible.toSorted((one, other) => other.length - one.length)[0];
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
