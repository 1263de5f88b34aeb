import { useEffect, useState } from "react";
import { useDirectoryDemand } from "@/host-runtime/across-hosts/use-directory-demand";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import type { HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import { useHostValues } from "@/host-runtime/use-host-runtime";
import { useHostRegistryLoaded, useHosts } from "@/host-runtime/use-hosts";
import { getSidebarOrderStore } from "@/replica/sidebar-order/sidebar-order-store";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { useWorkspaceDirectoryServerIds } from "@/replica/workspace/use-workspaces";
import { useStableValue } from "@/ui/use-stable-value";
import { useSteadyWhileAiming } from "./aim";
import { resolveListedHosts } from "./listed-hosts";
import { computeSidebarOrderUpdates } from "./order-upkeep";
import { createSidebarProjectsBuilder, type SidebarPlacementModel, type SidebarProject } from "./sidebar-projects";

const noHosts: readonly string[] = [];

function useListedHosts(): readonly string[] {
  const hosts = useHosts();
  const serverIds = useStableValue<readonly string[]>(hosts.map(({ serverId }) => serverId));
  const hostFilters = useSidebarView((view) => view.hostFilters);
  const isRegistryLoaded = useHostRegistryLoaded();
  useEffect(() => {
    // The device may have read its hosts before its filters.
    if (isRegistryLoaded && hostFilters.length > 0) getSidebarViewStore().getState().reconcileHostFilters(serverIds);
  }, [isRegistryLoaded, serverIds, hostFilters]);
  return useStableValue(resolveListedHosts({ serverIds, hostFilters, isRegistryLoaded }));
}

/** Nothing is written before the order that the person gave is known: it would be written over. */
function useOrderUpkeep(projects: readonly SidebarProject[]): void {
  useEffect(() => {
    const store = getSidebarOrderStore();
    let isCurrent = true;
    void store.kept.ready.then(() => {
      const updates = isCurrent && computeSidebarOrderUpdates(projects, store.getState());
      if (updates) store.setState(updates);
    });
    return () => void (isCurrent = false);
  }, [projects]);
}

const canAnswer = (snapshot: HostRuntimeSnapshot | null) =>
  snapshot?.connectionStatus === "connecting" ||
  (snapshot?.connectionStatus === "online" && snapshot.workspaceDirectoryError === null);

export interface SidebarWorkspacesList extends SidebarPlacementModel {
  /** Some listed host has yet to tell of its workspaces. Those that are away, or can't tell, are not waited for. */
  isLoading: boolean;
  /** It is loading, and there is nothing to show meanwhile. */
  isInitialLoad: boolean;
  /**
   * Some listed host is away, or can't tell of its workspaces, and this device has never seen one of them: there may
   * be more than what is listed.
   */
  isIncomplete: boolean;
}

/** The projects and workspaces of the listed hosts. While `active`, the hosts keep them up to date. */
export function useSidebarWorkspacesList({ active }: { active: boolean }): SidebarWorkspacesList {
  const serverIds = useListedHosts();
  useDirectoryDemand(active ? serverIds : noHosts);
  const knownServerIds = useWorkspaceDirectoryServerIds(serverIds);
  const steadyServerIds = useSteadyWhileAiming(knownServerIds);
  // With nothing in the list yet there is nothing to aim at.
  const structure = useHostProjects(steadyServerIds.length > 0 ? steadyServerIds : knownServerIds);
  const [build] = useState(createSidebarProjectsBuilder);
  const model = build(structure);
  useOrderUpkeep(model.projects);
  const answers = useHostValues(serverIds, canAnswer);
  const isUnknown = (serverId: string) => !knownServerIds.includes(serverId);
  const isLoading = active && serverIds.some((serverId, index) => answers[index] && isUnknown(serverId));
  const isIncomplete = serverIds.some((serverId, index) => !answers[index] && isUnknown(serverId));
  return { ...model, isLoading, isInitialLoad: isLoading && model.projects.length === 0, isIncomplete };
}
