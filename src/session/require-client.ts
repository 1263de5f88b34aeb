import type { DaemonClient } from "@/client/daemon-client";
import { HostAwayError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import { sessionStore } from "./session-store";

/**
 * The client to ask a host with, also while it connects anew: its requests wait for that. Without one it throws a
 * `HostAwayError`, with other words than usual where a place has its own. What must not happen while the line is down asks
 * first whether the host is online.
 */
export function requireClient(serverId: string, message?: string): DaemonClient {
  const client = sessionStore.getState().sessions.get(serverId)?.client;
  if (!client) throw new HostAwayError(serverId, message ?? i18n.t("common.errors.daemonClientUnavailable"));
  return client;
}
