/*
 * Adds and removes the permission requests that wait for an answer, giving back a map and leaving
 * the one passed in as it was. Both functions must agree on the key, which is derived from the
 * agent and the request.
 */
import type { AgentPermissionRequest } from "../protocol/agent-permissions.ts";
import { derivePendingPermissionKey } from "./agent-snapshot.ts";
import { withEntry } from "./preserve-identity.ts";
import type { SessionState } from "./session-state.ts";

type PendingPermissions = SessionState["pendingPermissions"];

export function addPendingPermission(
  pending: PendingPermissions,
  agentId: string,
  request: AgentPermissionRequest,
): PendingPermissions {
  const key = derivePendingPermissionKey(agentId, request);
  // A request that derives the same key replaces the earlier one.
  return new Map(pending).set(key, { key, agentId, request });
}

/** A request without an id of its own stands under another key, but an answer may still name it. */
export function removePendingPermission(
  pending: PendingPermissions,
  agentId: string,
  requestId: string,
): PendingPermissions {
  const key = `${agentId}:${requestId}`;
  const isMeant = (entry: { agentId: string; request: AgentPermissionRequest }) =>
    entry.agentId === agentId && entry.request.id === requestId;
  // The direct key spares a scan; the scan compares agent and request id, since two agents may use
  // the same id.
  const found = pending.has(key) ? key : [...pending.values()].find(isMeant)?.key;
  return found === undefined ? pending : withEntry(pending, found, undefined);
}
