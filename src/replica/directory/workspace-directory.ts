/*
 * Works out the next directory of workspaces and projects from the present one and a pushed
 * change. A change is told apart by its shape and goes to one helper, while the removal of a
 * workspace is handled on the spot. The helpers build on each other and return a new directory
 * instead of writing to the old, so a caller can still compare the two.
 */
import type { PayloadOf } from "@/client/message-types";
import { withEntry } from "@/session/preserve-identity";
import {
  normalizeProjectDescriptor,
  normalizeWorkspaceDescriptor,
  type ProjectDescriptor,
  type WorkspaceDescriptor,
} from "@/session/workspace-descriptors";
import { resolveWorkspaceMapKeyByIdentity } from "@/session/workspace-identity";

/** What a host has to work on. Never changed in place. */
export interface WorkspaceDirectory {
  workspaces: ReadonlyMap<string, WorkspaceDescriptor>;
  projects: ReadonlyMap<string, ProjectDescriptor>;
}

export type WorkspaceDirectoryDelta =
  | PayloadOf<"workspace_update">
  | PayloadOf<"project.update">
  | { kind: "script_status"; update: PayloadOf<"script_status_update"> };

/** The directory as it is after what the host has pushed. */
export function applyWorkspaceDelta(directory: WorkspaceDirectory, delta: WorkspaceDirectoryDelta): WorkspaceDirectory {
  if (delta.kind === "script_status") return withScripts(directory, delta.update);
  if ("projectId" in delta) return withoutProject(directory, delta.projectId);
  if ("project" in delta) return withChangedProject(directory, normalizeProjectDescriptor(delta.project));
  if (delta.kind === "upsert") return withWorkspace(directory, normalizeWorkspaceDescriptor(delta.workspace));

  // What is left is the removal of a workspace, which may also say what becomes of its project.
  const { id, emptyProject, removedProjectId } = delta;
  // The map's key can differ from the id that the host sends; without a match the id itself is
  // used.
  const key = resolveWorkspaceMapKeyByIdentity({ workspaces: directory.workspaces, workspaceId: id }) ?? id;
  const workspaces = withEntry(directory.workspaces, key, undefined);
  let { projects } = emptyProject ? withProject(directory, normalizeProjectDescriptor(emptyProject)) : directory;
  // Comes after the empty project is put in, so the removal wins when both name the same one.
  if (removedProjectId !== undefined) projects = withEntry(projects, removedProjectId, undefined);
  return { workspaces, projects };
}

export function withWorkspace(directory: WorkspaceDirectory, workspace: WorkspaceDescriptor): WorkspaceDirectory {
  return { ...directory, workspaces: withEntry(directory.workspaces, workspace.id, workspace) };
}

/** Leaves the project's workspaces as they are. */
export function withProject(directory: WorkspaceDirectory, project: ProjectDescriptor): WorkspaceDirectory {
  return { ...directory, projects: withEntry(directory.projects, project.projectId, project) };
}

/** Every workspace says again what its project is called and looks like. */
function withChangedProject(directory: WorkspaceDirectory, project: ProjectDescriptor): WorkspaceDirectory {
  const { projectId, projectDisplayName, projectCustomName, projectCustomIconRevision } = project;
  const { projectRootPath, projectKind } = project;
  const shared = {
    projectDisplayName,
    projectCustomName,
    projectCustomIconRevision,
    projectRootPath,
    projectKind,
  };
  let next = withProject(directory, project);
  // Walks the old map while `next` grows. With w1 in project p1 and w2 in p2, a change of p1
  // replaces w1 and leaves w2 the same object.
  for (const workspace of directory.workspaces.values()) {
    if (workspace.projectId === projectId) next = withWorkspace(next, { ...workspace, ...shared });
  }
  return next;
}

/**
 * The project's workspaces go with it, unlike in the removal of a workspace, which drops a project
 * only when told to.
 */
function withoutProject({ workspaces, projects }: WorkspaceDirectory, projectId: string): WorkspaceDirectory {
  const others = [...workspaces].filter(([, workspace]) => workspace.projectId !== projectId);
  return { workspaces: new Map(others), projects: withEntry(projects, projectId, undefined) };
}

type ScriptStatus = PayloadOf<"script_status_update">;

function withScripts(directory: WorkspaceDirectory, { workspaceId, scripts }: ScriptStatus): WorkspaceDirectory {
  const { workspaces } = directory;
  const key = resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId });
  const workspace = key === null ? undefined : workspaces.get(key);
  // A status for a workspace that is not held changes nothing and gives back the same directory.
  return workspace ? withWorkspace(directory, { ...workspace, scripts }) : directory;
}
