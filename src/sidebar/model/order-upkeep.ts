import type { SidebarOrderState } from "@/replica/sidebar-order/sidebar-order-state";
import type { SidebarProject } from "./sidebar-projects";

function findMissing(order: readonly string[], visibleKeys: readonly string[]): string[] {
  const known = new Set(order);
  return visibleKeys.filter((key) => !known.has(key));
}

/**
 * Gives the projects and workspaces that have come their places in the stored order: new projects come last, new
 * workspaces first. Null when all of them have one; those that are gone keep theirs.
 */
export function computeSidebarOrderUpdates(
  projects: readonly SidebarProject[],
  { projectOrder, workspaceOrderByProject }: SidebarOrderState,
): Partial<SidebarOrderState> | null {
  const newProjects = findMissing(
    projectOrder,
    projects.map(({ viewKey }) => viewKey),
  );
  const workspaceOrders = projects.flatMap(({ viewKey, workspaces }) => {
    const order = Object.hasOwn(workspaceOrderByProject, viewKey) ? workspaceOrderByProject[viewKey]! : [];
    const missing = findMissing(
      order,
      workspaces.map(({ workspaceKey }) => workspaceKey),
    );
    return missing.length > 0 ? [{ viewKey, order: [...missing, ...order] }] : [];
  });
  if (newProjects.length === 0 && workspaceOrders.length === 0) return null;
  return {
    ...(newProjects.length > 0 && { projectOrder: [...projectOrder, ...newProjects] }),
    ...(workspaceOrders.length > 0 && {
      workspaceOrderByProject: {
        ...workspaceOrderByProject,
        ...Object.fromEntries(workspaceOrders.map(({ viewKey, order }) => [viewKey, order])),
      },
    }),
  };
}
