/*
 * Splits the workspace keys of a project into host and workspace id, keeping their order.
 */
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";
import { findServerIdOfWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";

/** A project's workspaces in the order in which they are listed. */
export function getListedWorkspaces({ hosts, workspaceKeys }: WorkspaceStructureProject): WorkspacePlace[] {
  const serverIds = hosts.map(({ serverId }) => serverId);
  // With host "h1", the key "h1:w7" is cut after 2 + 1 characters and leaves "w7". A key that
  // matches no host is dropped.
  return workspaceKeys.flatMap((key) => {
    const serverId = findServerIdOfWorkspaceKey(key, serverIds);
    return serverId ? [{ serverId, workspaceId: key.slice(serverId.length + 1) }] : [];
  });
}
