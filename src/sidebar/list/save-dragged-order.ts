/*
 * Writes the order after a drag to the sidebar order store, for pinned workspaces, projects, or
 * the workspaces of one project. Each function reads the stored order at the moment of the drop
 * and leaves the rest to save.
 */
import { hasVisibleOrderChanged, mergeWithRemainder } from "@/replica/sidebar-order/dragged-order";
import { getSidebarOrderStore } from "@/replica/sidebar-order/sidebar-order-store";
import type { SidebarProject } from "../model/sidebar-projects";

/**
 * A list may show only part of what is ordered, such as the first ten rows, so the dragged keys
 * are merged with the stored order and do not replace it.
 */
function save(reorderedVisibleKeys: string[], currentOrder: readonly string[], store: (order: string[]) => void): void {
  const reordering = { currentOrder, reorderedVisibleKeys };
  if (hasVisibleOrderChanged(reordering)) store(mergeWithRemainder(reordering));
}

type Places = readonly { workspaceKey: string }[];

const listKeys = (places: Places) => places.map(({ workspaceKey }) => workspaceKey);

export function savePinnedOrder(places: Places): void {
  const { pinnedWorkspaceOrder, setPinnedWorkspaceOrder } = getSidebarOrderStore().getState();
  save(listKeys(places), pinnedWorkspaceOrder, setPinnedWorkspaceOrder);
}

export function saveProjectOrder(projects: readonly Pick<SidebarProject, "viewKey">[]): void {
  const { projectOrder, setProjectOrder } = getSidebarOrderStore().getState();
  const viewKeys = projects.map(({ viewKey }) => viewKey);
  save(viewKeys, projectOrder, setProjectOrder);
}

export function saveWorkspaceOrder(projectViewKey: string, places: Places): void {
  const { workspaceOrderByProject, setWorkspaceOrder } = getSidebarOrderStore().getState();
  // Object.hasOwn keeps a view key that matches an inherited property name from yielding something
  // that is no order. A project not yet ordered starts from an empty list.
  const stored = Object.hasOwn(workspaceOrderByProject, projectViewKey) ? workspaceOrderByProject[projectViewKey]! : [];
  save(listKeys(places), stored, (order) => setWorkspaceOrder(projectViewKey, order));
}
