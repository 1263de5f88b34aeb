import { router } from "expo-router";
import { buildNotificationRoute, resolveNotificationTarget } from "@/navigation/notification-target";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { fetchAtLast } from "@/ui/fetch-at-last";

/** Leads to what a notification is about. */
export async function routeNotification(data: unknown): Promise<void> {
  uncoverScreen();
  const { serverId, workspaceId, agentId, terminalId } = resolveNotificationTarget(data);
  if (serverId && workspaceId && agentId) {
    const { navigateToAgent } = await fetchAtLast(() => import("@/replica/opening-workspaces/go-to-agent"));
    navigateToAgent({ serverId, workspaceId, agentId, pin: true });
  } else if (serverId && workspaceId && terminalId) {
    // An address would open its tab only once, and a terminal may call for the person again.
    const { navigateToTerminal } = await fetchAtLast(() => import("@/replica/opening-workspaces/go-to-workspace"));
    await navigateToTerminal({ serverId, workspaceId, terminalId });
  } else router.navigate(buildNotificationRoute(data));
}
