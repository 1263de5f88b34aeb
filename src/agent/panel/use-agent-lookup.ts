import { toErrorMessage } from "@/base/error-message";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeSnapshot } from "@/host-runtime/use-host-runtime";
import { requireClient } from "@/session/require-client";
import type { MissingAgentState } from "./agent-screen-state";
import { storeFetchedAgentDetail } from "./store-agent-detail";

interface Options {
  serverId: string;
  agentId: string;
  /** The session holds it: there is nothing to ask. */
  isKnown: boolean;
}

/** Asks the host for an agent that its lists do not hold, such as an archived one. Once: then it is for the person to retry. */
export function useAgentLookup({ serverId, agentId, isKnown }: Options) {
  const snapshot = useHostRuntimeSnapshot(serverId);
  const { data, error, isFetching, refetch } = useHostQuery(serverId, {
    queryKey: ["agentDetail", serverId, agentId, snapshot?.clientGeneration ?? 0],
    enabled: !isKnown,
    retry: false,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    gcTime: 0,
    dataShape: "value",
    staleTimeMs: 0,
    async queryFn() {
      const detail = await requireClient(serverId).fetchAgent({ agentId });
      if (detail) storeFetchedAgentDetail(serverId, detail);
      return detail !== null;
    },
  });
  return { missingAgentState: isKnown ? null : describeLookup(isFetching, data, error), retry: () => void refetch() };
}

function describeLookup(isFetching: boolean, isThere: boolean | undefined, error: unknown): MissingAgentState {
  // Also while it is asked for again, as whenever its tab comes back into sight.
  if (isThere === false) return { kind: "not_found" };
  if (isFetching || !error) return { kind: "resolving" };
  const message = toErrorMessage(error);
  return /not found/i.test(message) ? { kind: "not_found" } : { kind: "error", message };
}
