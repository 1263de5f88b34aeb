import type { WorkspaceStructureHost, WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";
import { preserveMapIdentity } from "@/session/preserve-identity";
import { findServerIdOfWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";

/** A workspace's place in the list: all that is known of it before its host has told of the workspace itself. */
export interface SidebarWorkspacePlacement extends WorkspacePlace {
  workspaceKey: string;
  projectViewKey: string;
  projectName: string;
  projectRootPath: string;
  projectKind: WorkspaceStructureProject["projectKind"];
}

/** A project as the person sees it, whatever number of hosts have it. */
export interface SidebarProject {
  /** Orders, filters, folding and icons go by it. */
  viewKey: string;
  projectName: string;
  projectKind: WorkspaceStructureProject["projectKind"];
  iconWorkingDir: string;
  /** At most one for each host. */
  hosts: readonly WorkspaceStructureHost[];
  workspaces: readonly SidebarWorkspacePlacement[];
}

export interface SidebarPlacementModel {
  projects: readonly SidebarProject[];
  /** The workspaces of all projects, one project after the other. */
  workspacePlacements: readonly SidebarWorkspacePlacement[];
  projectNamesByViewKey: ReadonlyMap<string, string>;
}

function listPlacements(project: WorkspaceStructureProject): SidebarWorkspacePlacement[] {
  const { viewKey: projectViewKey, projectName, projectKind, iconWorkingDir: projectRootPath, hosts } = project;
  const serverIds = hosts.map(({ serverId }) => serverId);
  return project.workspaceKeys.flatMap((workspaceKey) => {
    const serverId = findServerIdOfWorkspaceKey(workspaceKey, serverIds);
    if (serverId === undefined) return [];
    const workspaceId = workspaceKey.slice(serverId.length + 1);
    return [{ workspaceKey, serverId, workspaceId, projectViewKey, projectName, projectRootPath, projectKind }];
  });
}

/**
 * Makes the sidebar's projects of the hosts' own. Projects and places that are as they were before are the same objects
 * again, so that only what has changed is drawn anew.
 */
export function createSidebarProjectsBuilder(): (
  structure: readonly WorkspaceStructureProject[],
) => SidebarPlacementModel {
  let placements: ReadonlyMap<string, SidebarWorkspacePlacement> = new Map();
  let projects: ReadonlyMap<string, SidebarProject> = new Map();
  let model: SidebarPlacementModel = { projects: [], workspacePlacements: [], projectNamesByViewKey: new Map() };
  return (structure) => {
    const listed = structure.map((project) => ({ project, places: listPlacements(project) }));
    placements = preserveMapIdentity(
      placements,
      new Map(listed.flatMap(({ places }) => places.map((place) => [place.workspaceKey, place]))),
    );
    const next = listed.map(({ project, places }): [string, SidebarProject] => {
      const { viewKey, projectName, projectKind, iconWorkingDir, hosts } = project;
      const workspaces = places.map(({ workspaceKey }) => placements.get(workspaceKey)!);
      return [viewKey, { viewKey, projectName, projectKind, iconWorkingDir, hosts, workspaces }];
    });
    const kept = preserveMapIdentity(projects, new Map(next));
    if (kept === projects) return model;
    projects = kept;
    const all = [...projects.values()];
    model = {
      projects: all,
      workspacePlacements: all.flatMap(({ workspaces }) => workspaces),
      projectNamesByViewKey: new Map(all.map(({ viewKey, projectName }) => [viewKey, projectName])),
    };
    return model;
  };
}

export function listServerIds(placements: readonly WorkspacePlace[]): string[] {
  return [...new Set(placements.map(({ serverId }) => serverId))];
}

/** Whether a row has to say on which host its workspace is. */
export function shouldShowSidebarHostLabels(projects: readonly SidebarProject[]): boolean {
  return new Set(projects.flatMap(({ hosts }) => hosts.map(({ serverId }) => serverId))).size > 1;
}
