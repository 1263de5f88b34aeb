/*
 * Reads workspaces out of the session state without changing it. Lookups of a single workspace all
 * go through one function that first resolves the given id to a map key, so they agree on which
 * workspace an id means. Lists are derived from a host's workspaces map and remembered for that
 * map. A missing host or id gives null, false or an empty list, never an error.
 */
import type { WorkspaceStatus } from "@/protocol/workspace-records";
import type { SessionState } from "@/session/session-state";
import type { SessionStoreState } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { resolveWorkspaceMapKeyByIdentity } from "@/session/workspace-identity";

type Sessions = Pick<SessionStoreState, "sessions">;
export type MaybeId = string | null | undefined;

/**
 * Shared, so that a missing host gives the identical array at each call. Nobody may add to it.
 */
const none: string[] = [];

/** Makes a list of a host's workspaces only once for each state of them: selectors run with every streamed word. */
function listOnce<Value>(list: (workspaces: SessionState["workspaces"]) => Value[]) {
  // The map itself is the key, so a list can be freed along with its map. This relies on changed
  // workspaces coming as a new map: after a change in place, the old list would still be returned.
  const lists = new WeakMap<SessionState["workspaces"], Value[]>();
  return (workspaces: SessionState["workspaces"]): Value[] => {
    const held = lists.get(workspaces) ?? list(workspaces);
    lists.set(workspaces, held);
    return held;
  };
}
const listStatuses = listOnce((workspaces) => Array.from(workspaces.values(), ({ status }) => status));
/**
 * Empty paths are dropped, while a path that several workspaces share stays in as often as it
 * occurs.
 */
const listProjectPaths = listOnce((workspaces) =>
  Array.from(workspaces.values(), ({ projectRootPath }) => projectRootPath).filter(Boolean),
);

/** Finds it by any id that denotes it. */
export function selectWorkspace({ sessions }: Sessions, serverId: MaybeId, id: MaybeId): WorkspaceDescriptor | null {
  const workspaces = serverId ? sessions.get(serverId)?.workspaces : undefined;
  const key = resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId: id });
  return (key && workspaces?.get(key)) || null;
}

export function selectWorkspaceFields<Fields>(
  state: Sessions,
  serverId: MaybeId,
  workspaceId: MaybeId,
  pick: (workspace: WorkspaceDescriptor) => Fields,
): Fields | null {
  const workspace = selectWorkspace(state, serverId, workspaceId);
  // `pick` runs only on a workspace that was found, so it needn't handle null.
  return workspace && pick(workspace);
}

export function selectWorkspaceDirectory(state: Sessions, serverId: MaybeId, workspaceId: MaybeId): string | null {
  // `||` rather than `??`, so an empty directory reads as null too.
  return selectWorkspace(state, serverId, workspaceId)?.workspaceDirectory || null;
}

export function selectWorkspaceExists(state: Sessions, serverId: MaybeId, workspaceId: MaybeId): boolean {
  return selectWorkspace(state, serverId, workspaceId) !== null;
}

export function selectHasHydratedWorkspaces({ sessions }: Sessions, serverId: MaybeId): boolean {
  return (serverId && sessions.get(serverId)?.hasHydratedWorkspaces) || false;
}

/** The hosts whose workspaces can be shown, be it from the device's own copy. An empty copy says nothing of the host. */
export function selectWorkspaceDirectoryServerIds({ sessions }: Sessions, serverIds: readonly string[]): string[] {
  return serverIds.filter((serverId) => {
    const session = sessions.get(serverId);
    if (!session) return false;
    // One project without workspaces is enough: 0 + 1 passes for a snapshot, while 0 + 0 passes
    // only once the host's workspaces are hydrated.
    const holdsAny = session.workspaces.size + session.projects.size > 0;
    return session.hasHydratedWorkspaces || (session.hasWorkspaceDirectorySnapshot && holdsAny);
  });
}

export function selectRecommendedProjectPaths({ sessions }: Sessions, serverId: MaybeId): string[] {
  const session = serverId ? sessions.get(serverId) : undefined;
  return session ? listProjectPaths(session.workspaces) : none;
}

export function selectWorkspaceStatusesForBadges({ sessions }: Sessions): WorkspaceStatus[] {
  // The lists of the hosts are reused, but the joined array is new at each call, so callers have
  // to compare it by content.
  return [...sessions.values()].flatMap(({ workspaces }) => listStatuses(workspaces));
}
