import { applyStoredOrdering } from "@/base/stored-ordering";
import type { SessionStoreState } from "@/session/session-store";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { buildWorkspaceKey } from "@/session/workspace-identity";

/** Where a project lives on one host. */
export interface WorkspaceStructureHost {
  serverId: string;
  projectId: string;
  iconWorkingDir: string;
  customIconRevision: string | null;
  iconRevision: string | undefined;
  worktreeSupport: "supported" | "unsupported";
}

/** One project, seen by one or more hosts. */
export interface WorkspaceStructureProject {
  /** Names the project across hosts and restarts: orders are stored under it. */
  viewKey: string;
  projectKey: string | null;
  projectName: string;
  projectKind: ProjectDescriptor["projectKind"];
  iconWorkingDir: string;
  /** At most one for each host. */
  hosts: WorkspaceStructureHost[];
  /** The workspaces on all hosts of the project: a server id, a colon and a workspace id. */
  workspaceKeys: string[];
}

export interface WorkspaceStructure {
  projects: WorkspaceStructureProject[];
}

interface HostLists {
  serverId: string;
  workspaces: Iterable<WorkspaceDescriptor>;
  projects: Iterable<ProjectDescriptor>;
}

const noProjects: WorkspaceStructureProject[] = [];
const emptyStructure: WorkspaceStructure = { projects: noProjects };

/** A new worktree can only be made of a repository. */
export function canCreateWorktreeForProjectKind(kind: ProjectDescriptor["projectKind"]): boolean {
  return kind === "git";
}

function placeOn(serverId: string, project: ProjectDescriptor): WorkspaceStructureHost {
  return {
    serverId,
    projectId: project.projectId,
    iconWorkingDir: project.projectRootPath,
    customIconRevision: project.projectCustomIconRevision,
    iconRevision: project.projectIconRevision,
    worktreeSupport: canCreateWorktreeForProjectKind(project.projectKind) ? "supported" : "unsupported",
  };
}

const isWorktree = ({ workspaceKind }: WorkspaceDescriptor) => Number(workspaceKind === "worktree");

/** The project's own directory first, then its worktrees by name: the same order wherever the list comes from. */
function compareWorkspaces(a: WorkspaceDescriptor, b: WorkspaceDescriptor): number {
  return isWorktree(a) - isWorktree(b) || a.name.localeCompare(b.name) || a.id.localeCompare(b.id);
}

/** The same wherever the list comes from: hosts and the device's own copy have their projects in different orders. */
function compareProjects(a: ProjectDescriptor, b: ProjectDescriptor): number {
  return a.projectRootPath.localeCompare(b.projectRootPath) || a.projectId.localeCompare(b.projectId);
}

/** Projects with the same key are one. A host's second project with that key stands alone: it is another checkout. */
export function buildWorkspaceStructureProjects({ sessions }: { sessions: Iterable<HostLists> }) {
  const structure = new Map<string, WorkspaceStructureProject>();
  const renamed = new Set<string>();
  for (const { serverId, workspaces, projects } of sessions) {
    const byProjectId = new Map<string, WorkspaceStructureProject>();
    for (const project of [...projects].toSorted(compareProjects)) {
      const shared = project.projectKey ? `key:${project.projectKey}` : null;
      const isTaken = shared && structure.get(shared)?.hosts.some((host) => host.serverId === serverId);
      const viewKey = shared && !isTaken ? shared : `host:${serverId}:${project.projectId}`;
      const known = structure.get(viewKey);
      const entry = known ?? {
        viewKey,
        projectKey: project.projectKey,
        projectName: project.projectDisplayName,
        projectKind: project.projectKind,
        iconWorkingDir: project.projectRootPath,
        hosts: [],
        workspaceKeys: [],
      };
      // Someone gave it a name on one of its hosts: that is what it is called.
      if (project.projectCustomName && !renamed.has(viewKey)) {
        renamed.add(viewKey);
        entry.projectName = project.projectCustomName;
      }
      entry.hosts.push(placeOn(serverId, project));
      structure.set(viewKey, entry);
      byProjectId.set(project.projectId, entry);
    }
    for (const { id, projectId } of [...workspaces].toSorted(compareWorkspaces))
      byProjectId.get(projectId)?.workspaceKeys.push(buildWorkspaceKey({ serverId, workspaceId: id }));
  }
  return [...structure.values()].toSorted((a, b) => a.projectName.localeCompare(b.projectName));
}

type Sessions = Pick<SessionStoreState, "sessions">;

/** Hosts without projects add nothing. */
export function selectWorkspaceStructureProjects(
  { sessions }: Sessions,
  serverIds: readonly string[],
): WorkspaceStructureProject[] {
  const hosts = serverIds.flatMap((serverId) => {
    const session = sessions.get(serverId);
    if (!session?.projects.size) return [];
    return { serverId, workspaces: session.workspaces.values(), projects: session.projects.values() };
  });
  return hosts.length > 0 ? buildWorkspaceStructureProjects({ sessions: hosts }) : noProjects;
}

/** A selector that builds its answer anew only when a host's workspaces or projects have changed. */
export function createWorkspaceStructureProjectsSelector(serverIds: readonly string[]) {
  let maps: unknown[] = [];
  let answer: WorkspaceStructureProject[] | undefined;
  return (state: Sessions): WorkspaceStructureProject[] => {
    const next = serverIds.flatMap((id) => [state.sessions.get(id)?.workspaces, state.sessions.get(id)?.projects]);
    if (!answer || next.some((map, index) => map !== maps[index])) {
      maps = next;
      answer = selectWorkspaceStructureProjects(state, serverIds);
    }
    return answer;
  };
}

export interface StoredSidebarOrder {
  projectOrder: readonly string[];
  /** By view key. */
  workspaceOrderByScope: Readonly<Record<string, readonly string[]>>;
}

const getViewKey = ({ viewKey }: WorkspaceStructureProject) => viewKey;

/** The projects, and the workspaces in each, in the order that the person gave them. */
export function composeWorkspaceStructure({
  projects,
  projectOrder,
  workspaceOrderByScope,
}: StoredSidebarOrder & WorkspaceStructure): WorkspaceStructure {
  if (projects.length === 0) return emptyStructure;
  const ordered = projects.map((project) => {
    const storedOrder = workspaceOrderByScope[project.viewKey] ?? [];
    const workspaceKeys = applyStoredOrdering({ items: project.workspaceKeys, storedOrder, getKey: (key) => key });
    return { ...project, workspaceKeys };
  });
  return { projects: applyStoredOrdering({ items: ordered, storedOrder: projectOrder, getKey: getViewKey }) };
}
