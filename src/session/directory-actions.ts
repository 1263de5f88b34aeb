/*
 * Builds the setters for the agents, workspaces and projects in a host's session, all from one
 * `SessionAccess`. Setting agents also derives the activity index, in the same update, so that the
 * two are handed over together. Workspaces and projects go through `preserveMapIdentity` along
 * with the map they replace.
 */
import type { AgentSnapshot } from "./agent-snapshot.ts";
import { applyChange, mapSetter, valueSetter, type Change } from "./map-setter.ts";
import { preserveMapIdentity } from "./preserve-identity.ts";
import type { SessionAccess } from "./session-access.ts";
import type { SessionState } from "./session-state.ts";
import { buildWorkspaceAgentActivityIndex } from "./workspace-agent-activity.ts";
import type { ProjectDescriptor } from "./workspace-descriptors.ts";

export type DirectoryActions = ReturnType<typeof directoryActions>;

/** The lists of what a host has: agents, workspaces, projects. */
export function directoryActions(access: SessionAccess) {
  const { update } = access;
  return {
    setHasHydratedAgents: valueSetter(access, "hasHydratedAgents"),
    setHasHydratedWorkspaces: valueSetter(access, "hasHydratedWorkspaces"),
    setHasWorkspaceDirectorySnapshot: valueSetter(access, "hasWorkspaceDirectorySnapshot"),
    setAgentDetails: mapSetter(access, "agentDetails"),

    setAgents: (serverId: string, change: Change<ReadonlyMap<string, AgentSnapshot>>): void =>
      update(serverId, (session) => {
        const agents = applyChange(change, session.agents);
        // Skips the index, so a `change` has to return a new map: an edit made inside the old one
        // would go unnoticed here.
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
      // The list replaces all projects rather than adding to them. Of two with the same
      // `projectId` the later one stays.
      const next = new Map(Array.from(projects, (project) => [project.projectId, project]));
      update(serverId, (session) => ({ projects: preserveMapIdentity(session.projects, next) }));
    },
  };
}
