import type { WorkspaceStructureHost } from "@/replica/workspace/workspace-structure";
import type { SidebarProject } from "./sidebar-projects";

/** From which host a project's icon comes. */
export interface ProjectIconTarget extends Omit<WorkspaceStructureHost, "worktreeSupport"> {
  projectViewKey: string;
}

type Hosts = Pick<SidebarProject, "viewKey" | "hosts">;

const isUsable = ({ serverId, iconWorkingDir }: WorkspaceStructureHost) =>
  serverId !== "" && iconWorkingDir.trim() !== "";

/** Null when the host does not say which project it is. */
export function createProjectIconTarget(
  projectViewKey: string,
  { worktreeSupport: _support, ...place }: WorkspaceStructureHost,
): ProjectIconTarget | null {
  return place.projectId ? { ...place, projectViewKey, iconWorkingDir: place.iconWorkingDir.trim() } : null;
}

/** One host is asked for each project, and no other one after it. */
export function resolveSidebarProjectIconTargets(projects: readonly Hosts[]): ProjectIconTarget[] {
  return projects.flatMap(({ viewKey, hosts }) => {
    const place = hosts.find(isUsable);
    return (place && createProjectIconTarget(viewKey, place)) ?? [];
  });
}

/**
 * Where a project's "new workspace" leads: the first host that can make one. Null when no host can, since a folder
 * without git takes a second workspace only where the host knows of such.
 */
export function resolveNewWorkspaceTarget(
  { hosts }: Hosts,
  supportsMultiplicityByServerId: ReadonlyMap<string, boolean>,
): WorkspaceStructureHost | null {
  const canMake = ({ worktreeSupport, serverId }: WorkspaceStructureHost) =>
    worktreeSupport !== "unsupported" || supportsMultiplicityByServerId.get(serverId) === true;
  return hosts.find((host) => canMake(host) && isUsable(host)) ?? null;
}

/** The project's folder on that host; the empty text where it has none there. */
export function resolveSidebarProjectLocalPath({ hosts }: Hosts, serverId: string | null | undefined): string {
  return hosts.find((host) => host.serverId === serverId)?.iconWorkingDir.trim() ?? "";
}
