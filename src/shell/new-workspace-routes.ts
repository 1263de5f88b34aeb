import { buildNewWorkspaceRoute } from "@/navigation/app-routes";
import { canCreateWorktreeForProjectKind } from "@/replica/workspace/workspace-structure";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";

interface WorkspaceOnScreen {
  /** Null when no workspace is on screen. */
  serverId: string | null;
  workspace: Pick<WorkspaceDescriptor, "projectKind" | "projectRootPath" | "projectId"> | null;
}

function startFromProject(serverId: string, workspace: NonNullable<WorkspaceOnScreen["workspace"]>) {
  const { projectRootPath: sourceDirectory, projectId } = workspace;
  return buildNewWorkspaceRoute({ serverId, sourceDirectory, projectId });
}

/** Where another worktree of the project on screen is made; null when it has none to offer. */
export function resolveActiveWorktreeNewRoute({ serverId, workspace }: WorkspaceOnScreen) {
  return serverId && workspace?.projectKind === "git" ? startFromProject(serverId, workspace) : null;
}

/** Where a new workspace is made, starting from the one on screen as far as its host allows; null without a host. */
export function resolveGlobalNewWorkspaceRoute(
  options: WorkspaceOnScreen & { hasHosts: boolean; hasWorkspaceMultiplicity: boolean },
) {
  const { serverId, workspace, hasHosts, hasWorkspaceMultiplicity } = options;
  if (!hasHosts) return null;
  if (!serverId) return buildNewWorkspaceRoute();
  const takesProject =
    workspace && (hasWorkspaceMultiplicity || canCreateWorktreeForProjectKind(workspace.projectKind));
  return takesProject ? startFromProject(serverId, workspace) : buildNewWorkspaceRoute({ serverId });
}
