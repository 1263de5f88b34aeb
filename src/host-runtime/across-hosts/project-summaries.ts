/*
 * Merges what hosts report into one summary per project, with entries for the hosts that have it.
 * `buildWorkspaceStructureProjects` does the grouping; the code here then finds the host of each
 * place again, fills an entry from that host's project and workspaces, and derives the name and
 * totals from the entries. Lookups later find an entry or a summary again by server id and project
 * id. Both sorts fall back to an id, so that equal names still have a settled order.
 */
import { selectPrHintFromStatus } from "@/replica/workspace/pull-request-hint";
import { buildWorkspaceStructureProjects, type WorkspaceStructureHost } from "@/replica/workspace/workspace-structure";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";

export interface ProjectWorkspaceSummary extends Pick<WorkspaceDescriptor, "id" | "name" | "workspaceKind" | "status"> {
  title?: string;
  currentBranch: string | null;
  archivingAt?: string;
  changeRequestNumber: number | null;
}

/** A project on one host. */
export interface ProjectHostEntry extends Pick<WorkspaceDescriptor, "gitRuntime" | "githubRuntime"> {
  serverId: string;
  projectId: string;
  projectName: string;
  projectCustomName: string | null;
  serverName: string;
  isOnline: boolean;
  repoRoot: string;
  /** Also while it has no workspace, which would say more of its repository. */
  isGit: boolean;
  workspaceCount: number;
  workspaces: ProjectWorkspaceSummary[];
  customIconRevision: string | null;
  iconRevision: string | undefined;
}

/** A project on all hosts that have it. */
export interface ProjectSummary {
  viewKey: string;
  projectName: string;
  projectCustomName: string | null;
  hosts: ProjectHostEntry[];
  totalWorkspaceCount: number;
  hostCount: number;
  onlineHostCount: number;
}

export interface ProjectHost {
  serverId: string;
  serverName: string;
  isOnline: boolean;
  workspaces: readonly WorkspaceDescriptor[];
  projects: readonly ProjectDescriptor[];
}

function summarizeWorkspace(workspace: WorkspaceDescriptor): ProjectWorkspaceSummary {
  const { id, name, title, workspaceKind, status, gitRuntime, githubRuntime, archivingAt, forge } = workspace;
  // " main " becomes "main". Blank text gives null, and so does "HEAD", which Git answers when no
  // branch is checked out.
  const branch = gitRuntime?.currentBranch?.trim();
  const pullRequest = githubRuntime?.pullRequest;
  // An empty title or `archivingAt` leaves no key at all. The number is the pull request's own if
  // it has one, else that of the hint.
  return {
    id,
    name,
    ...(title && { title }),
    workspaceKind,
    status,
    currentBranch: branch && branch !== "HEAD" ? branch : null,
    ...(archivingAt && { archivingAt }),
    changeRequestNumber: pullRequest?.number ?? selectPrHintFromStatus(pullRequest, forge)?.number ?? null,
  };
}

function describeHostEntry(
  { serverId, serverName, isOnline, projects, workspaces: all }: ProjectHost,
  { projectId, customIconRevision, iconRevision }: WorkspaceStructureHost,
  structureName: string,
): ProjectHostEntry {
  const project = projects.find((candidate) => candidate.projectId === projectId);
  const workspaces = all.filter((workspace) => workspace.projectId === projectId);
  // An empty path on the first workspace falls through to the project's path, which `??` would not
  // allow. With neither, the root is "".
  const repoRoot = workspaces[0]?.projectRootPath || project?.projectRootPath || "";
  // The workspace at the root speaks for the repository. If the first workspace has the path ""
  // and the project has "/p", a later workspace at "/p" is taken before the first one.
  const primary = workspaces.find(({ projectRootPath }) => projectRootPath === repoRoot) ?? workspaces[0];
  // With no workspaces `primary` is undefined: there is no Git or GitHub state, `isGit` rests on
  // the project's kind, and the icon's revision comes from the structure.
  return {
    serverId,
    projectId,
    projectName: project?.projectDisplayName ?? structureName,
    projectCustomName: project?.projectCustomName ?? null,
    serverName,
    isOnline,
    repoRoot,
    isGit: primary?.gitRuntime !== undefined || project?.projectKind === "git",
    workspaceCount: workspaces.length,
    workspaces: workspaces.map(summarizeWorkspace),
    gitRuntime: primary?.gitRuntime,
    githubRuntime: primary?.githubRuntime,
    customIconRevision: primary?.projectCustomIconRevision ?? customIconRevision,
    iconRevision,
  };
}

export function buildProjects({ hosts }: { hosts: readonly ProjectHost[] }): { projects: ProjectSummary[] } {
  const byServerId = new Map(hosts.map((host) => [host.serverId, host]));
  const projects = buildWorkspaceStructureProjects({ sessions: hosts }).map(
    ({ viewKey, projectName, hosts: places }): ProjectSummary => {
      const entries = places.flatMap((place) => {
        const host = byServerId.get(place.serverId);
        // A place whose host is not in the input gives an empty array, which `flatMap` drops.
        return host ? describeHostEntry(host, place, projectName) : [];
      });
      // Someone gave it a name on one of its hosts: that is what it is called.
      const named = entries.find(({ projectCustomName }) => projectCustomName) ?? entries[0];
      // Both names come from the same entry, so a custom name is never paired with another host's
      // display name. Without entries the structure's name remains.
      return {
        viewKey,
        projectName: named?.projectName ?? projectName,
        projectCustomName: named?.projectCustomName ?? null,
        hosts: entries.toSorted(
          (a, b) => a.serverName.localeCompare(b.serverName) || a.serverId.localeCompare(b.serverId),
        ),
        totalWorkspaceCount: entries.reduce((sum, { workspaceCount }) => sum + workspaceCount, 0),
        hostCount: entries.length,
        onlineHostCount: entries.filter(({ isOnline }) => isOnline).length,
      };
    },
  );
  // Sorted by display name: a project shown as "Y" with the custom name "X" is placed under Y.
  return {
    projects: projects.toSorted(
      (a, b) => a.projectName.localeCompare(b.projectName) || a.viewKey.localeCompare(b.viewKey),
    ),
  };
}

/**
 * Without `projectId` the first entry of that host is taken, in the order of the summary's hosts.
 */
export function getProjectHostEntry(
  summary: ProjectSummary | null | undefined,
  serverId: string,
  projectId?: string,
): ProjectHostEntry | undefined {
  return summary?.hosts.find(
    (host) => host.serverId === serverId && (projectId === undefined || host.projectId === projectId),
  );
}

/**
 * Server and project id must agree in one entry: the same project id on another host is no match.
 */
export function getProjectSummaryForHostProject(
  summaries: readonly ProjectSummary[],
  serverId: string,
  projectId: string,
): ProjectSummary | undefined {
  return summaries.find((summary) => getProjectHostEntry(summary, serverId, projectId));
}
