import { isRecord } from "@/base/is-record";
import {
  buildHostAgentDetailRoute,
  buildHostRootRoute,
  buildHostWorkspaceOpenRoute,
  buildHostWorkspaceRoute,
} from "./host-routes";

/** What a notification is about, read from the data that came with it, which may be anything. */
export function resolveNotificationTarget(data: unknown) {
  const read = (field: string): string | null => {
    const value = isRecord(data) ? data[field] : undefined;
    return typeof value === "string" && value.trim() ? value.trim() : null;
  };
  return {
    serverId: read("serverId"),
    workspaceId: read("workspaceId"),
    agentId: read("agentId"),
    terminalId: read("terminalId"),
  };
}

/** As far towards the target as the data leads. A page may take it for its location: it never leaves the app. */
export function buildNotificationRoute(data: unknown) {
  const { serverId, workspaceId, agentId, terminalId } = resolveNotificationTarget(data);
  if (!serverId) return "/";
  if (workspaceId && agentId) return buildHostWorkspaceOpenRoute(serverId, workspaceId, `agent:${agentId}`);
  if (workspaceId && terminalId) return buildHostWorkspaceOpenRoute(serverId, workspaceId, `terminal:${terminalId}`);
  if (workspaceId) return buildHostWorkspaceRoute(serverId, workspaceId);
  return agentId ? buildHostAgentDetailRoute(serverId, agentId) : buildHostRootRoute(serverId);
}
