import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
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
  client,
  enabled,
}: WorkspacePlace & { client: Pick<DaemonClient, "listTerminals"> | null; enabled: boolean }) {
  const place = { workspaceId: workspaceId || undefined };
  const isAsked = enabled && client !== null && Boolean(workspaceDirectory);
  return {
    queryKey: buildTerminalsQueryKey(serverId, workspaceDirectory, workspaceId),
    enabled: isAsked,
    async queryFn(): Promise<TerminalList> {
      if (!client || !workspaceDirectory) throw new Error("Host is not connected");
      return client.listTerminals(workspaceDirectory, undefined, place);
    },
    meta: workspaceTerminalsPushRoute({ ...place, serverId, cwd: workspaceDirectory ?? "", enabled: isAsked }),
  };
}
