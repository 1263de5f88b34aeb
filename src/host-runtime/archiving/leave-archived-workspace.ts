import { router } from "expo-router";
import { buildNewWorkspaceRoute } from "@/navigation/app-routes";
import { buildHostRootRoute } from "@/navigation/host-routes";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { normalizeWorkspaceOpaqueId, type WorkspacePlace } from "@/session/workspace-identity";

type Left = Pick<
  WorkspaceDescriptor,
  "id" | "projectId" | "projectDisplayName" | "projectRootPath" | "workspaceDirectory"
>;

/** Where to go from a workspace that is archived: on to a new one of the same project. */
export function buildWorkspaceArchiveRedirectRoute({
  serverId,
  archivedWorkspaceId,
  workspaces,
}: {
  serverId: string;
  archivedWorkspaceId: string;
  workspaces: Iterable<Left>;
}) {
  const id = normalizeWorkspaceOpaqueId(archivedWorkspaceId);
  const workspace = [...workspaces].find((candidate) => candidate.id === id);
  const sourceDirectory = workspace?.projectRootPath || workspace?.workspaceDirectory;
  if (!workspace || !sourceDirectory) return buildHostRootRoute(serverId);
  const { projectDisplayName: displayName, projectId } = workspace;
  return buildNewWorkspaceRoute({ serverId, sourceDirectory, displayName, projectId });
}

/** To be called while the workspace is still listed. Tells whether it was the one on screen. */
export function redirectIfArchivingActiveWorkspace({
  serverId,
  workspaceId,
  activeWorkspaceSelection: active,
}: WorkspacePlace & { activeWorkspaceSelection: WorkspacePlace | null | undefined }): boolean {
  if (active?.serverId !== serverId || active.workspaceId !== workspaceId) return false;
  const workspaces = sessionStore.getState().sessions.get(serverId)?.workspaces.values() ?? [];
  router.replace(buildWorkspaceArchiveRedirectRoute({ serverId, archivedWorkspaceId: workspaceId, workspaces }));
  return true;
}
