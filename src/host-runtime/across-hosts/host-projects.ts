/*
 * Answers what a host can do with a project, and picks the project that a new workspace starts
 * from. Questions about a host go through the project's entry for that server id, and a missing
 * entry gives null, false or "unsupported". A candidate made from a route or a workspace is
 * matched against the known projects, first by its id on the host, then by the keys it may share
 * with a project there. The first choice tries the route, then the last active project, then the
 * list.
 */
import {
  canCreateWorktreeForProjectKind,
  type WorkspaceStructureHost,
  type WorkspaceStructureProject,
} from "@/replica/workspace/workspace-structure";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";

/** A project to make a workspace in, as far as a route or a workspace tells of it. */
export type HostProjectCandidate = Pick<
  WorkspaceStructureProject,
  "viewKey" | "projectKey" | "projectName" | "iconWorkingDir" | "hosts"
>;

interface OnHost {
  projects: readonly WorkspaceStructureProject[];
  serverId: string;
  /** The host can hold several workspaces in one directory. */
  allowAllProjects: boolean;
}
type Lookup = Pick<OnHost, "projects" | "serverId"> & { candidate: HostProjectCandidate | null | undefined };

/**
 * Undefined stands both for no project and for a project that the host doesn't have, so callers
 * need only one fallback.
 */
function placeOf(project: HostProjectCandidate | null | undefined, serverId: string) {
  return project?.hosts.find((host) => host.serverId === serverId);
}

export function getHostProjectId(project: HostProjectCandidate | null, serverId: string): string | null {
  return placeOf(project, serverId)?.projectId ?? null;
}

export function getHostProjectSourceDirectory(project: HostProjectCandidate | null, serverId: string): string | null {
  // A directory of nothing but spaces is trimmed to "" and then counts as none.
  return placeOf(project, serverId)?.iconWorkingDir.trim() || null;
}

export function getWorktreeSupportForHostProject({
  project,
  serverId,
}: {
  project: HostProjectCandidate | null;
  serverId: string;
}): WorkspaceStructureHost["worktreeSupport"] {
  return placeOf(project, serverId)?.worktreeSupport ?? "unsupported";
}

/** A host that holds one workspace a directory can only add worktrees. */
export function canCreateWorkspaceForHostProject({
  project,
  serverId,
  allowAllProjects,
}: Omit<OnHost, "projects"> & { project: HostProjectCandidate | null }): boolean {
  const place = placeOf(project, serverId);
  // Without an entry on the host the answer is no, even with `allowAllProjects`.
  return place !== undefined && (allowAllProjects || place.worktreeSupport !== "unsupported");
}

export function filterWorkspaceProjectsForHost({ projects, ...host }: OnHost): WorkspaceStructureProject[] {
  return projects.filter((project) => canCreateWorkspaceForHostProject({ project, ...host }));
}

/** The project that has the same id on this host. */
export function resolveExactHostProjectCandidate({ candidate, projects, serverId }: Lookup) {
  const projectId = getHostProjectId(candidate ?? null, serverId);
  // Without an id the search must not run: projects that this host lacks give null as well, and
  // null === null would match the first of them.
  return projectId ? projects.find((project) => getHostProjectId(project, serverId) === projectId) : undefined;
}

/** The same repository, though it has another id here. */
export function resolveEquivalentHostProjectCandidate({ candidate, projects, serverId }: Lookup) {
  if (!candidate) return undefined;
  const { viewKey, projectKey } = candidate;
  // The host must have the project, whichever key agrees. Two null project keys don't count as
  // equal, so a candidate from a route, whose `projectKey` is null, can match here by `viewKey`
  // alone.
  return projects.find(
    (project) =>
      placeOf(project, serverId) &&
      (project.viewKey === viewKey || (projectKey !== null && project.projectKey === projectKey)),
  );
}

/**
 * An exact match wins even over an earlier project in the list that shares a key with the
 * candidate.
 */
export function resolveHostProjectCandidate(lookup: Lookup): WorkspaceStructureProject | undefined {
  return resolveExactHostProjectCandidate(lookup) ?? resolveEquivalentHostProjectCandidate(lookup);
}

/** What the address asks for, else what was last worked on, else the first that is possible. */
export function resolveInitialWorkspaceProject({
  routeProject,
  lastActiveProject,
  ...host
}: OnHost & {
  routeProject: HostProjectCandidate | null | undefined;
  lastActiveProject: HostProjectCandidate | null | undefined;
}): HostProjectCandidate | null {
  const { projects, serverId, allowAllProjects } = host;
  const asked = resolveHostProjectCandidate({ candidate: routeProject, projects, serverId });
  // Returned without asking whether a workspace can be made in it, unlike the last active project
  // below, which is passed over if the host can't.
  if (asked) return asked;
  // The project may be too new for the list. On a host that doesn't have it, it would lead nowhere.
  if (routeProject && placeOf(routeProject, serverId)) return routeProject;
  const last = resolveHostProjectCandidate({ candidate: lastActiveProject, projects, serverId });
  if (last && canCreateWorkspaceForHostProject({ project: last, serverId, allowAllProjects })) return last;
  return filterWorkspaceProjectsForHost(host)[0] ?? null;
}

interface ProjectInRoute {
  serverId: string;
  projectId?: string | null | undefined;
  displayName: string;
  sourceDirectory?: string | null | undefined;
}

/**
 * Makes a candidate from the route's values alone: server "a" and project "p" give the `viewKey`
 * "host:a:p". Without a project id there is no candidate, and an empty display name gives way to
 * the id.
 */
export function hostProjectFromRoute(route: ProjectInRoute): HostProjectCandidate | undefined {
  const { serverId, projectId, displayName, sourceDirectory } = route;
  if (!projectId) return undefined;
  const iconWorkingDir = sourceDirectory?.trim() ?? "";
  return {
    viewKey: `host:${serverId}:${projectId}`,
    projectKey: null,
    projectName: displayName || projectId,
    iconWorkingDir,
    hosts: [
      {
        serverId,
        projectId,
        iconWorkingDir,
        customIconRevision: null,
        iconRevision: undefined,
        worktreeSupport: "supported", // the host says no if it cannot
      },
    ],
  };
}

/**
 * Makes the same shape as a route does, but a workspace knows more: its `projectKey` allows a
 * match with the same repository under another id, and worktree support follows from the project's
 * kind. An empty custom name gives way to the display name.
 */
export function hostProjectFromWorkspace({
  serverId,
  workspace,
}: {
  serverId: string;
  workspace: WorkspaceDescriptor | null;
}): HostProjectCandidate | null {
  if (!workspace) return null;
  const { projectId, projectDisplayName, projectCustomName, projectRootPath, projectKind } = workspace;
  return {
    viewKey: `host:${serverId}:${projectId}`,
    projectKey: workspace.project?.projectKey ?? null,
    projectName: projectCustomName || projectDisplayName,
    iconWorkingDir: projectRootPath,
    hosts: [
      {
        serverId,
        projectId,
        iconWorkingDir: projectRootPath,
        customIconRevision: workspace.projectCustomIconRevision,
        iconRevision: undefined,
        worktreeSupport: canCreateWorktreeForProjectKind(projectKind) ? "supported" : "unsupported",
      },
    ],
  };
}
