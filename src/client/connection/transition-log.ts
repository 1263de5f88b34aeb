/*
 * Turns a change of the connection's state into one debug record. The identity fields are worked
 * out from the configuration first and are then passed in with each change, next to both states
 * and the reason. The client id enters only as a hash, and a reason without a code gets one from
 * its wording.
 */
import { readUrl } from "../../base/read-url.ts";
import { isRelayClientWebSocketUrl } from "../../protocol/wire/relay-url.ts";
import type { DaemonClientLogger } from "../client-log.ts";
import type { DaemonConnectionState } from "./connection-state.ts";

/** Why the state changes, for the log. */
export interface TransitionMeta {
  event?: string;
  reason?: string;
  reasonCode?: string;
}

export interface ConnectionIdentity {
  serverId: string | null;
  clientIdHash: string;
  connectionPath: "relay" | "direct";
  generation: number | null;
}

export function describeConnection(config: {
  url: string;
  clientId: string;
  runtimeGeneration?: number | undefined;
}): ConnectionIdentity {
  return {
    serverId: serverIdOf(config.url),
    clientIdHash: hashForLog(config.clientId),
    connectionPath: isRelayClientWebSocketUrl(config.url) ? "relay" : "direct",
    generation: Number.isFinite(config.runtimeGeneration) ? config.runtimeGeneration! : null,
  };
}

function serverIdOf(text: string): string | null {
  const url = readUrl(text);
  // With `||`, an id that is blank after trimming also falls through to the host; `??` would keep
  // the empty text.
  return url?.searchParams.get("serverId")?.trim() || url?.host || null;
}

export function logTransition(
  logger: DaemonClientLogger,
  { serverId, clientIdHash, connectionPath, generation }: ConnectionIdentity,
  from: DaemonConnectionState,
  to: DaemonConnectionState,
  meta: TransitionMeta,
): void {
  const reason = meta.reason ?? (to.status === "disconnected" ? to.reason : undefined) ?? null;
  const fields = {
    serverId,
    clientIdHash,
    from: from.status,
    to: to.status,
    event: meta.event,
    connectionPath,
    generation,
    reasonCode: meta.reasonCode ?? toReasonCode(reason),
    reason,
  };
  logger.debug(fields, "DaemonClientTransition");
}

/**
 * The first match wins, so order matters: "Transport timed out" gives connect_timeout, not
 * transport_error. The words must be lower case, as the reason is lowered before the search.
 */
const reasonCodes = [
  ["timed out", "connect_timeout"],
  ["disposed", "disposed"],
  ["client closed", "client_closed"],
  ["transport", "transport_error"],
  ["failed to connect", "connect_failed"],
] as const;

function toReasonCode(reason: string | null): string | null {
  if (!reason) return null;
  const text = reason.toLowerCase();
  return reasonCodes.find(([words]) => text.includes(words))?.[1] ?? "unknown";
}

/** Tells two clients apart in a log without naming them. */
export function hashForLog(text: string): string {
  let hash = 0;
  // `Math.imul` and `| 0` keep the sum within 32 bits. For "ab": 97, then 97 * 31 + 98 = 3105,
  // which is logged as h_c21.
  for (let index = 0; index < text.length; index += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  return `h_${Math.abs(hash).toString(16)}`;
}
