import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { i18n } from "@/i18n/i18n";
import type { AgentFeature } from "@/protocol/agent-records";
import type { DraftCommandConfig } from "@/protocol/provider-messages";
import { useFetchQuery } from "@/replica/server-data/use-server-data";

const STALE_TIME_MS = 5 * 60_000;

/** What a host's provider can switch on and off for an agent that would be made like this. Null: nobody asks. */
export function useProviderFeatures(serverId: string | null, request: DraftCommandConfig | null) {
  const client = useHostRuntimeClient(serverId ?? "");
  const isConnected = useHostRuntimeIsConnected(serverId ?? "");
  return useFetchQuery<AgentFeature[]>({
    queryKey: ["providerFeatures", serverId, request],
    dataShape: "value",
    staleTimeMs: STALE_TIME_MS,
    retry: false,
    enabled: Boolean(client && isConnected && request),
    async queryFn() {
      if (!client || !request) throw new Error(i18n.t("workspace.terminal.hostDisconnected"));
      const { error, features = [] } = await client.listProviderFeatures(request);
      if (error) throw new Error(error);
      return features;
    },
  });
}
