/*
 * Binds the workspace selectors to React: each hook runs one selector on the session store and
 * draws its component again when the result differs. The last hook goes further and joins two
 * sources, the projects from the session store and the order from the sidebar's store, into one
 * structure. Which comparison a hook uses depends on whether its selector can return an equal
 * result as a new object.
 */
import { dequal } from "dequal";
import { useMemo } from "react";
import type { SidebarOrderState } from "@/replica/sidebar-order/sidebar-order-store";
import { useSidebarOrder } from "@/replica/sidebar-order/use-sidebar-order";
import { useSessionStore } from "@/session/use-session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import {
  selectHasHydratedWorkspaces,
  selectRecommendedProjectPaths,
  selectWorkspace,
  selectWorkspaceDirectory,
  selectWorkspaceDirectoryServerIds,
  selectWorkspaceExists,
  selectWorkspaceFields,
  selectWorkspaceStatusesForBadges,
  type MaybeId,
} from "./workspace-selectors";
import {
  composeWorkspaceStructure,
  createWorkspaceStructureProjectsSelector,
  type WorkspaceStructure,
} from "./workspace-structure";

// Selectors that build a new object at every call need `dequal`, or each change of the store would draw the component
// anew. The others give back what the store holds, which is compared by identity.

export function useWorkspace(serverId: MaybeId, workspaceId: MaybeId) {
  return useSessionStore((state) => selectWorkspace(state, serverId, workspaceId));
}

export function useWorkspaceFields<Fields>(
  serverId: MaybeId,
  workspaceId: MaybeId,
  pick: (workspace: WorkspaceDescriptor) => Fields,
): Fields | null {
  // `pick` may build a new object each time. Compared by content, a change to a field it leaves
  // out draws nothing.
  return useSessionStore((state) => selectWorkspaceFields(state, serverId, workspaceId, pick), dequal);
}

export function useWorkspaceDirectory(serverId: MaybeId, workspaceId: MaybeId) {
  // A string or null, so plain comparison already goes by value.
  return useSessionStore((state) => selectWorkspaceDirectory(state, serverId, workspaceId));
}

export function useWorkspaceExists(serverId: MaybeId, workspaceId: MaybeId) {
  return useSessionStore((state) => selectWorkspaceExists(state, serverId, workspaceId));
}

export function useHasHydratedWorkspaces(serverId: MaybeId) {
  return useSessionStore((state) => selectHasHydratedWorkspaces(state, serverId));
}

export function useWorkspaceDirectoryServerIds(serverIds: readonly string[]) {
  return useSessionStore((state) => selectWorkspaceDirectoryServerIds(state, serverIds), dequal);
}

export function useRecommendedProjectPaths(serverId: MaybeId) {
  // The list is the same only as long as the workspaces map is. A new map with the same paths
  // gives a new but equal list.
  return useSessionStore((state) => selectRecommendedProjectPaths(state, serverId), dequal);
}

export function useWorkspaceStatusesForBadges() {
  return useSessionStore(selectWorkspaceStatusesForBadges, dequal);
}

/**
 * Kept outside the hook so that both stay the same functions from one render to the next.
 */
const selectProjectOrder = ({ projectOrder }: SidebarOrderState) => projectOrder;
const selectWorkspaceOrderByScope = ({ workspaceOrderByProject }: SidebarOrderState) => workspaceOrderByProject;

/** Every project of these hosts with its workspaces, in the sidebar's order. */
export function useWorkspaceStructure(serverIds: readonly string[]): WorkspaceStructure {
  // The selector remembers its last result, so it has to outlive a render. A caller that passes a
  // new array each time gets a new selector each time and loses that memory.
  const select = useMemo(() => createWorkspaceStructureProjectsSelector(serverIds), [serverIds]);
  const projects = useSessionStore(select, dequal);
  const projectOrder = useSidebarOrder(selectProjectOrder);
  const workspaceOrderByScope = useSidebarOrder(selectWorkspaceOrderByScope);
  // Composes again only when one of the three inputs is another object, which for `projects` means
  // that its content has changed.
  return useMemo(
    () => composeWorkspaceStructure({ projects, projectOrder, workspaceOrderByScope }),
    [projects, projectOrder, workspaceOrderByScope],
  );
}
