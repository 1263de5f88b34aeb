/*
 * Decides by plain rules, without side effects, what an agent's address leads to or still waits
 * for. The checks run in order and the first match wins.
 */
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";

/** What the host has said of the agent so far. */
export type AgentRouteLookup =
  | { kind: "idle" | "fetching" }
  | { kind: "failed"; error: string }
  /** Null: the host knows no such agent, or it is at home nowhere. */
  | { kind: "found"; workspaceId: string | null };

export type AgentRouteResolution =
  | { kind: "invalid" | "notFound" | "fetchingAgent" }
  | { kind: "resolved"; workspaceId: string }
  | { kind: "waitingForHost"; connectionStatus: HostConnectionStatus }
  | { kind: "lookupError"; error: string };

export function resolveAgentRoute(input: {
  serverId: string;
  agentId: string;
  cachedWorkspaceId: string | null;
  connectionStatus: HostConnectionStatus;
  lookup: AgentRouteLookup;
}): AgentRouteResolution {
  const { serverId, agentId, cachedWorkspaceId, connectionStatus, lookup } = input;
  if (!serverId || !agentId) return { kind: "invalid" };
  // Comes before the connection check: with "w" cached, the address resolves to "w" even while the
  // host is offline.
  if (cachedWorkspaceId) return { kind: "resolved", workspaceId: cachedWorkspaceId };
  if (connectionStatus !== "online") return { kind: "waitingForHost", connectionStatus };
  if (lookup.kind === "failed") return { kind: "lookupError", error: lookup.error };
  // "idle" counts as fetching too, since an online host without an answer is about to be asked.
  if (lookup.kind !== "found") return { kind: "fetchingAgent" };
  return lookup.workspaceId ? { kind: "resolved", workspaceId: lookup.workspaceId } : { kind: "notFound" };
}
