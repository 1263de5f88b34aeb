/*
 * Keeps the latest state of each host in a zustand store, which is fed through `setHost`, and
 * derives label lists from it at render. Both hooks read the whole map, so a change to one host
 * renders the users of every host again.
 */
import { create } from "zustand";
import {
  projectWorkspaceLabels,
  selectWorkspaceLabelDefinitions,
  type WorkspaceLabelHosts,
  type WorkspaceLabelHostState,
} from "./workspace-label-catalogs";

interface WorkspaceLabelsState {
  /** Every host that was connected since the app started. */
  hosts: WorkspaceLabelHosts;
  setHost: (host: WorkspaceLabelHostState) => void;
}

export const useWorkspaceLabels = create<WorkspaceLabelsState>()((set) => ({
  hosts: new Map(),
  // The map is copied because zustand compares by identity. A known host keeps its place, which
  // decides whose label wins without a target.
  setHost: (host) => set(({ hosts }) => ({ hosts: new Map(hosts).set(host.serverId, host) })),
}));

export function useWorkspaceLabelProjection(targetServerId?: string) {
  const hosts = useWorkspaceLabels((state) => state.hosts);
  return projectWorkspaceLabels(hosts, targetServerId);
}

export function useWorkspaceLabelDefinitions(serverId: string, names: string[] | undefined) {
  const hostsById = useWorkspaceLabels((state) => state.hosts);
  return selectWorkspaceLabelDefinitions({ hostsById, serverId, names });
}
