import { dequal } from "dequal";
import { getAgentDirectory } from "./agent-directory-entry.ts";
import type { AgentSnapshot } from "./agent-snapshot.ts";
import { applyChange, mapSetter, valueSetter, type Change } from "./map-setter.ts";
import { preserveMapIdentity, withEntry } from "./preserve-identity.ts";
import type { SessionAccess } from "./session-access.ts";
import type { SessionState, WorkspaceRestoreStatus } from "./session-state.ts";
import { buildWorkspaceAgentActivityIndex } from "./workspace-agent-activity.ts";
import type { ProjectDescriptor, WorkspaceDescriptor } from "./workspace-descriptors.ts";
import { resolveWorkspaceMapKeyByIdentity } from "./workspace-identity.ts";

/** The stored record when the incoming one says the same. */
export function preserveWorkspaceDescriptorIdentity(
  incoming: WorkspaceDescriptor,
  stored: WorkspaceDescriptor | undefined,
): WorkspaceDescriptor {
  return stored && dequal(stored, incoming) ? stored : incoming;
}

export type DirectoryActions = ReturnType<typeof directoryActions>;

/** The lists of what a host has: agents, workspaces, projects. */
export function directoryActions(access: SessionAccess) {
  const { read, update } = access;
  return {
    getAgentDirectory: (serverId: string) => getAgentDirectory(read(), serverId),

    setHasHydratedAgents: valueSetter(access, "hasHydratedAgents"),
    setHasHydratedWorkspaces: valueSetter(access, "hasHydratedWorkspaces"),
    setHasWorkspaceDirectorySnapshot: valueSetter(access, "hasWorkspaceDirectorySnapshot"),
    setAgentDetails: mapSetter(access, "agentDetails"),

    setAgents: (serverId: string, change: Change<ReadonlyMap<string, AgentSnapshot>>): void =>
      update(serverId, (session) => {
        const agents = applyChange(change, session.agents);
        if (agents === session.agents) return {};
        return {
          agents,
          workspaceAgentActivity: buildWorkspaceAgentActivityIndex(agents, session.workspaceAgentActivity),
        };
      }),

    setWorkspaces: (serverId: string, change: Change<SessionState["workspaces"]>): void =>
      update(serverId, ({ workspaces }) => ({
        workspaces: preserveMapIdentity(workspaces, applyChange(change, workspaces)),
      })),

    setProjects: (serverId: string, projects: Iterable<ProjectDescriptor>): void => {
      const next = new Map(Array.from(projects, (project) => [project.projectId, project]));
      update(serverId, (session) => ({ projects: preserveMapIdentity(session.projects, next) }));
    },

    upsertProject: (serverId: string, project: ProjectDescriptor): void =>
      update(serverId, ({ projects }) =>
        dequal(projects.get(project.projectId), project)
          ? {}
          : { projects: withEntry(projects, project.projectId, project) },
      ),

    removeProject: (serverId: string, projectId: string): void =>
      update(serverId, ({ projects }) => ({ projects: withEntry(projects, projectId, undefined) })),

    /** Adds or replaces. Whatever arrives is no longer being restored. */
    mergeWorkspaces: (serverId: string, incoming: Iterable<WorkspaceDescriptor>): void => {
      const list = [...incoming];
      update(serverId, ({ workspaces, restoringWorkspaces }) => {
        for (const workspace of list) {
          const { id } = workspace;
          workspaces = withEntry(workspaces, id, preserveWorkspaceDescriptorIdentity(workspace, workspaces.get(id)));
          restoringWorkspaces = withEntry(restoringWorkspaces, id, undefined);
        }
        return { workspaces, restoringWorkspaces };
      });
    },

    removeWorkspace: (serverId: string, workspaceId: string): void =>
      update(serverId, ({ workspaces }) => {
        const key = resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId });
        return key === null ? {} : { workspaces: withEntry(workspaces, key, undefined) };
      }),

    /** "failed" only counts while the workspace is still being restored and has not arrived. */
    setWorkspaceRestoreStatus: (serverId: string, workspaceId: string, status: WorkspaceRestoreStatus): void =>
      update(serverId, ({ workspaces, restoringWorkspaces }) => {
        const isLate = restoringWorkspaces.get(workspaceId) !== "restoring" || workspaces.has(workspaceId);
        if (status === "failed" && isLate) return {};
        return { restoringWorkspaces: withEntry(restoringWorkspaces, workspaceId, status) };
      }),

    clearWorkspaceRestoreStatus: (serverId: string, workspaceId: string): void =>
      update(serverId, ({ restoringWorkspaces }) => ({
        restoringWorkspaces: withEntry(restoringWorkspaces, workspaceId, undefined),
      })),
  };
}
