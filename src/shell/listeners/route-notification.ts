import { router } from "expo-router";
import { buildNotificationRoute, resolveNotificationTarget } from "@/navigation/notification-target";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";

/** Leads to what a notification is about. */
export function routeNotification(data: unknown): void {
  const { serverId, workspaceId, agentId } = resolveNotificationTarget(data);
  if (serverId && workspaceId && agentId) navigateToAgent({ serverId, workspaceId, agentId, pin: true });
  else router.navigate(buildNotificationRoute(data));
}
