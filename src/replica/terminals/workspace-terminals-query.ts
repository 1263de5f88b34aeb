import type { PayloadOf } from "@/client/message-types";
import { i18n } from "@/i18n/i18n";
import { requireClient } from "@/session/require-client";
import { workspaceTerminalsPushRoute } from "../server-data/server-data-route";

/** What the query cache holds of a workspace's terminals. */
export type TerminalList = PayloadOf<"list_terminals_response">;

interface WorkspacePlace {
  serverId: string;
  /** Null while it is not known yet. */
  workspaceDirectory: string | null;
  workspaceId?: string | null;
}

export const buildTerminalsQueryKey = (
  serverId: string,
  workspaceDirectory: string | null,
  workspaceId?: string | null,
) => ["terminals", serverId, workspaceDirectory, workspaceId || null] as const;

/** Whether the host can be asked about the workspace now, be it for its terminals or its checkout. */
export function canCreateWorkspaceTerminal({
  isRouteFocused,
  client,
  isConnected,
  workspaceDirectory,
}: {
  isRouteFocused: boolean;
  client: unknown;
  isConnected: boolean;
  workspaceDirectory: string | null | undefined;
}): boolean {
  return isRouteFocused && isConnected && Boolean(client && workspaceDirectory);
}

/**
 * For `useReplicaQuery`, wherever a workspace's terminals are read: they are fetched once, and the host tells of every
 * change as long as one of the readers is enabled.
 */
export function workspaceTerminalsQuery({
  serverId,
  workspaceDirectory,
  workspaceId,
  enabled,
}: WorkspacePlace & { enabled: boolean }) {
  const place = { workspaceId: workspaceId || undefined };
  const isAsked = enabled && Boolean(workspaceDirectory);
  return {
    queryKey: buildTerminalsQueryKey(serverId, workspaceDirectory, workspaceId),
    enabled: isAsked,
    async queryFn(): Promise<TerminalList> {
      const client = requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected"));
      return client.listTerminals(workspaceDirectory!, undefined, place);
    },
    meta: workspaceTerminalsPushRoute({ ...place, serverId, cwd: workspaceDirectory ?? "", enabled: isAsked }),
  };
}
