import type { QueryKey } from "@tanstack/react-query";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { i18n } from "@/i18n/i18n";
import type { AgentFeature } from "@/protocol/agent-records";
import type { DraftCommandConfig } from "@/protocol/provider-messages";
import { requireClient } from "@/session/require-client";

const STALE_TIME_MS = 5 * 60_000;

const getProvider = (queryKey: QueryKey | undefined) =>
  (queryKey?.[2] as DraftCommandConfig | null | undefined)?.provider;

/** What a host's provider can switch on and off for an agent that would be made like this. Null: nothing is asked. */
export function useProviderFeatures(serverId: string | null, request: DraftCommandConfig | null) {
  const host = serverId ?? "";
  return useHostQuery<AgentFeature[]>(host, {
    queryKey: ["providerFeatures", serverId, request],
    dataShape: "value",
    staleTimeMs: STALE_TIME_MS,
    retry: false,
    // Most models of a provider have the same ones: they stay where they are until the host has answered.
    placeholderData: (shown, query) => (getProvider(query?.queryKey) === request?.provider ? shown : undefined),
    enabled: request !== null,
    async queryFn() {
      const client = requireClient(host, i18n.t("workspace.terminal.hostDisconnected"));
      const { error, features = [] } = await client.listProviderFeatures(request!);
      if (error) throw new Error(error);
      return features;
    },
  });
}
