import { useQuery } from "@tanstack/react-query";
import type { DaemonClient } from "@/client/daemon-client";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import type { AgentCommand, DraftCommandConfig } from "@/protocol/provider-messages";
import { agentCommandsQueryKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";

interface CommandsOwner {
  /** For a draft, the draft's id. */
  agentId: string;
  /** What an agent would be made with that doesn't exist yet. */
  draftConfig?: DraftCommandConfig | undefined;
}

export async function fetchAgentCommands({
  client,
  ...owner
}: CommandsOwner & { client: Pick<DaemonClient, "listCommands"> }): Promise<AgentCommand[]> {
  const { commands, error } = await client.listCommands(owner);
  // Otherwise a host that could not look would pass for one that has none.
  if (error && commands.length === 0) throw new Error(error);
  return commands;
}

const NONE: AgentCommand[] = [];

/** The commands and skills of an agent. They are asked for when they are first needed. */
export function useAgentCommandsQuery({
  serverId,
  enabled = true,
  ...owner
}: CommandsOwner & { serverId: string; enabled?: boolean }) {
  const canAsk = useCanAskHost(serverId);
  const { agentId, draftConfig } = owner;
  const { data, isPending, isLoading, isError, error } = useQuery({
    queryKey: agentCommandsQueryKey({ serverId, agentId, draftConfig }),
    queryFn: async () => fetchAgentCommands({ client: requireClient(serverId), agentId, draftConfig }),
    enabled: enabled && canAsk && Boolean(agentId || draftConfig),
    // The host tells when a draft's would be others. An agent's own may change without a word.
    staleTime: draftConfig ? Infinity : 60_000,
    retry: 3,
    retryDelay: (attempt) => Math.min(1000 * 2 ** attempt, 5000),
  });
  return { commands: data ?? NONE, isLoading: isPending || isLoading, isError, error };
}
