import { router } from "expo-router";
import { buildNotificationRoute, resolveNotificationTarget } from "@/navigation/notification-target";
import { fetchAtLast } from "@/ui/fetch-at-last";

/** Leads to what a notification is about. */
export async function routeNotification(data: unknown): Promise<void> {
  const { serverId, workspaceId, agentId } = resolveNotificationTarget(data);
  if (!serverId || !workspaceId || !agentId) return router.navigate(buildNotificationRoute(data));
  const { navigateToAgent } = await fetchAtLast(() => import("@/replica/opening-workspaces/go-to-agent"));
  navigateToAgent({ serverId, workspaceId, agentId, pin: true });
}
