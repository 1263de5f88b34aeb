/*
 * Feeds the projects view from the session store and the runtime state of each host. The list of
 * hosts sets the rest: its server ids drive the demand, the picked sessions, the runtime states
 * and the refetch. The view is worked out again only when the hosts, the sessions or the runtime
 * states change.
 */
import { useMemo } from "react";
import { useWorkspaceStructure } from "@/replica/workspace/use-workspaces";
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";
import type { SessionState } from "@/session/session-state";
import { useSessionStore } from "@/session/use-session-store";
import {
  isHostRuntimeConnected,
  isHostRuntimeDirectoryLoading,
  type HostRuntimeSnapshot,
} from "../connection/host-runtime-snapshot";
import { nameHost } from "../hosts/host-names";
import type { HostProfile } from "../hosts/host-profile";
import { useHostValues } from "../use-host-runtime";
import { useHosts } from "../use-hosts";
import { deriveProjectsFromReplica, type ProjectHostRuntimeState, type ProjectsView } from "./projects-view";
import { isFetchingAgents } from "./use-aggregated-agents";
import { refreshDirectories, useDirectoryDemand } from "./use-directory-demand";

/**
 * One constant list keeps `serverIds` the same between renders while not enabled, so that the
 * demand's effect doesn't run again.
 */
const nobody: readonly HostProfile[] = [];

/**
 * Without a snapshot the host counts as fetching and has no error. If both directories failed, the
 * error of the workspaces is the one shown.
 */
const describeRuntime = (snapshot: HostRuntimeSnapshot | null, serverId: string): ProjectHostRuntimeState => ({
  serverId,
  isOnline: isHostRuntimeConnected(snapshot),
  isLoading: isHostRuntimeDirectoryLoading(snapshot),
  isFetching: isFetchingAgents(snapshot),
  error: snapshot?.workspaceDirectoryError ?? snapshot?.agentDirectoryError ?? null,
});

type Session = SessionState | undefined;
/**
 * Compares the two collections that the view reads by identity, so other changes in a session
 * don't cause a new view. A changed collection has to be a new object to be noticed.
 */
const hasSameProjects = (before: readonly Session[], after: readonly Session[]) =>
  before.length === after.length &&
  before.every(
    (session, index) =>
      session?.workspaces === after[index]?.workspaces && session?.projects === after[index]?.projects,
  );

/** The projects of all hosts, each once. Nothing is shown or fetched while not `enabled`. */
export function useProjects({ enabled = true } = {}): ProjectsView & { refetch: () => void } {
  const saved = useHosts();
  const hosts = enabled ? saved : nobody;
  const serverIds = useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]);
  useDirectoryDemand(serverIds);
  // The selector makes a new array each time it runs; the comparison is what lets the earlier one
  // stay. A session that doesn't exist yet is undefined and keeps its place.
  const sessions = useSessionStore(
    (state) => serverIds.map((serverId) => state.sessions.get(serverId)),
    hasSameProjects,
  );
  const runtimeStates = useHostValues(serverIds, describeRuntime);
  const view = useMemo(() => {
    // `sessions[index]` belongs to the host at the same index, as both follow the order of
    // `hosts`. A host without a session gets empty lists and can still report its error.
    const replicas = hosts.map(({ serverId }, index) => ({
      serverId,
      serverName: nameHost(hosts, serverId),
      workspaces: [...(sessions[index]?.workspaces.values() ?? [])],
      projects: [...(sessions[index]?.projects.values() ?? [])],
    }));
    return deriveProjectsFromReplica({ replicas, runtimeStates });
  }, [hosts, sessions, runtimeStates]);
  return { ...view, refetch: () => refreshDirectories(serverIds) };
}

/** For a choice of projects, in the sidebar's order. */
export function useHostProjects(serverIds: readonly string[]): WorkspaceStructureProject[] {
  return useWorkspaceStructure(serverIds).projects;
}
