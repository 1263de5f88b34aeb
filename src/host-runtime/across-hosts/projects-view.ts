/*
 * Joins what is held of each host's projects with the state of its connection. The replicas decide
 * which hosts take part, and runtime states are looked up by server id to add whether a host is
 * online and what went wrong. The loading flags span all runtime states instead, so a single host
 * that is still loading sets them for the whole view.
 */
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { buildProjects, type ProjectSummary } from "./project-summaries";

/** What a host's directory holds of its projects. */
export interface ProjectHostReplica {
  serverId: string;
  serverName: string;
  workspaces: readonly WorkspaceDescriptor[];
  projects: readonly ProjectDescriptor[];
}

export interface ProjectHostRuntimeState {
  serverId: string;
  isOnline: boolean;
  /** Nothing has been loaded yet. */
  isLoading: boolean;
  isFetching: boolean;
  error: string | null;
}

export interface ProjectHostError {
  serverId: string;
  serverName: string;
  message: string;
}

export interface ProjectsView {
  projects: ProjectSummary[];
  /** Of hosts whose projects could not be fetched. */
  hostErrors: ProjectHostError[];
  isLoading: boolean;
  isFetching: boolean;
}

export function deriveProjectsFromReplica({
  replicas,
  runtimeStates,
}: {
  replicas: readonly ProjectHostReplica[];
  runtimeStates: readonly ProjectHostRuntimeState[];
}): ProjectsView {
  const states = new Map(runtimeStates.map((state) => [state.serverId, state]));
  // A host without a runtime state counts as offline and keeps its projects.
  const hosts = replicas.map((replica) => ({ ...replica, isOnline: states.get(replica.serverId)?.isOnline ?? false }));
  return {
    projects: buildProjects({ hosts }).projects,
    hostErrors: replicas.flatMap(({ serverId, serverName }) => {
      // No state, null and "" all mean no error. A host with an error is still passed to
      // `buildProjects` above.
      const message = states.get(serverId)?.error;
      return message ? [{ serverId, serverName, message }] : [];
    }),
    isLoading: runtimeStates.some((state) => state.isLoading),
    isFetching: runtimeStates.some((state) => state.isFetching),
  };
}
