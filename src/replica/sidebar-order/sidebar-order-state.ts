import { z } from "zod";
import { buildWorkspaceKey } from "@/session/workspace-identity";

const keys = z.array(z.string());
const keysByKey = z.record(z.string(), keys);

export interface SidebarOrderState {
  /** View keys. */
  projectOrder: string[];
  /** Workspace keys: a server id, a colon and a workspace id. Goes before the time of pinning. */
  pinnedWorkspaceOrder: string[];
  /** By the project's view key. */
  workspaceOrderByProject: Record<string, string[]>;
}

/** Also what earlier versions stored, which is read once. */
const StoredSidebarOrderSchema = z.strictObject({
  projectOrder: keys.optional(),
  pinnedWorkspaceOrder: keys.optional(),
  workspaceOrderByProject: keysByKey.optional(),
  projectOrderByServerId: keysByKey.optional(),
  workspaceOrderByServerAndProject: keysByKey.optional(),
});

/** Without blanks and repetitions; the keys themselves stay as they are. */
export function cleanKeys(order: readonly string[]): string[] {
  return [...new Set(order.filter((key) => key.trim()))];
}

const trimKeys = (order: readonly string[]) => cleanKeys(order.map((key) => key.trim()));

/** Orders were once kept for each host apart. */
export function migrateSidebarOrderState(stored: unknown): SidebarOrderState {
  const {
    projectOrder = [],
    pinnedWorkspaceOrder = [],
    workspaceOrderByProject = {},
    projectOrderByServerId = {},
    workspaceOrderByServerAndProject = {},
  } = StoredSidebarOrderSchema.safeParse(stored).data ?? {};

  const byProject = new Map(
    Object.entries(workspaceOrderByProject).flatMap(([project, order]) =>
      project.trim() ? [[project.trim(), trimKeys(order)] as const] : [],
    ),
  );
  for (const [place, order] of Object.entries(workspaceOrderByServerAndProject)) {
    const separator = place.indexOf("::");
    const serverId = place.slice(0, Math.max(separator, 0)).trim();
    const project = place.slice(separator + 2).trim();
    if (!serverId || !project) continue;
    const toKey = (id: string) =>
      id.startsWith(`${serverId}:`) ? id : buildWorkspaceKey({ serverId, workspaceId: id });
    byProject.set(project, cleanKeys([...(byProject.get(project) ?? []), ...trimKeys(order).map(toKey)]));
  }
  return {
    projectOrder: trimKeys([...projectOrder, ...Object.values(projectOrderByServerId).flat()]),
    pinnedWorkspaceOrder: trimKeys(pinnedWorkspaceOrder),
    workspaceOrderByProject: Object.fromEntries(byProject),
  };
}
