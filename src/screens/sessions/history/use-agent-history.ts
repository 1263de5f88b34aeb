import { keepPreviousData, useInfiniteQuery } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHostValues } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { agentHistoryQueryKey, allAgentHistoryQueryKey } from "@/replica/server-data/query-keys";
import { useHostFeatureMap } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { useValueWhile } from "@/ui/use-value-while";
import {
  collectAgentHistoryHostErrors,
  fetchAgentHistoryBatch,
  getNextAgentHistoryPageParam,
  mergeAgentHistory,
  type AgentHistoryBatch,
  type AgentHistoryHostError,
  type AgentHistoryRow,
  type HistoryCursors,
} from "./agent-history";
import { loadMoreHistory, shouldAskAgain } from "./load-more-history";

export interface AgentHistoryView {
  agents: readonly AgentHistoryRow[];
  /** Loading, with nothing to show yet. */
  isInitialLoad: boolean;
  isError: boolean;
  hasMore: boolean;
  isLoadingMore: boolean;
  isSearchSupported: boolean;
  isSearchTruncated: boolean;
  hostErrors: readonly AgentHistoryHostError[];
  refreshAll: () => Promise<void>;
  loadMore: () => void;
}

type Batches = readonly AgentHistoryBatch[];
const none: Batches = [];

/** What agents did on one host, or on all of them: the newest first, page by page. */
export function useAgentHistory({ serverId, search = "" }: { serverId?: string; search?: string }): AgentHistoryView {
  const saved = useHosts();
  const labels = useMemo(() => new Map(saved.map((host) => [host.serverId, nameHost(saved, host.serverId)])), [saved]);
  const candidates = useMemo(() => (serverId ? [serverId] : [...labels.keys()]), [serverId, labels]);
  const statuses = useHostValues(candidates, readStatus);
  const serverIds = useMemo(
    () => candidates.filter((_, index) => statuses[index] === "online"),
    [candidates, statuses],
  );
  const labelOf = (id: string) => labels.get(id) ?? id;

  const features = useHostFeatureMap(serverIds, "agentHistorySearch");
  const isEnabled = serverIds.length > 0;
  // A connection that is lost for a moment must not take away the field while the person types in it.
  const isSearchSupported = useValueWhile(isEnabled, isEnabled && [...features.values()].every(Boolean));
  const sought = isSearchSupported ? search.trim() : "";

  const query = useInfiniteQuery({
    queryKey: [...(serverId ? agentHistoryQueryKey(serverId) : allAgentHistoryQueryKey(serverIds)), sought],
    queryFn: ({ pageParam }) =>
      fetchAgentHistoryBatch({
        hosts: serverIds.map((id) => ({ serverId: id, serverLabel: labelOf(id), client: requireClient(id) })),
        cursorByServerId: pageParam,
        search: sought,
      }),
    initialPageParam: null as HistoryCursors | null,
    getNextPageParam: getNextAgentHistoryPageParam,
    enabled: isEnabled,
    staleTime: 30_000,
    retry: shouldAskAgain,
    // What is on screen stays until there is something newer, also while the line is down.
    placeholderData: keepPreviousData,
  });
  const { data, isPlaceholderData, isFetching } = query;
  const [isAskingForMore, setAskingForMore] = useState(false);
  // The list from before may still be waiting for more; this one need not.
  const isLoadingMore = isAskingForMore && isFetching;
  const loaded = data?.pages ?? none;
  const agents = useMemo(() => {
    const merged = mergeAgentHistory(loaded, labels);
    // Until the list of one host has come, its part of the one before stands for it.
    return serverId ? merged.filter((agent) => agent.serverId === serverId) : merged;
  }, [loaded, labels, serverId]);

  // A host that is on its way is neither missing nor asked yet.
  const unreachableHosts = candidates.flatMap((id, index) =>
    statuses[index] === "offline" || statuses[index] === "error" ? { serverId: id, serverName: labelOf(id) } : [],
  );
  const isConnecting = !isEnabled && statuses.includes("connecting");
  const isLoading = isConnecting || (isFetching && (!data || isPlaceholderData));
  const hasMore = query.hasNextPage && !isPlaceholderData;

  return {
    agents,
    isInitialLoad: isLoading && agents.length === 0,
    isError: query.isError,
    hasMore,
    isLoadingMore,
    isSearchSupported,
    isSearchTruncated: sought !== "" && loaded.some((batch) => batch.isSearchTruncated),
    hostErrors: collectAgentHistoryHostErrors({ pages: isPlaceholderData ? none : loaded, unreachableHosts }),
    async refreshAll() {
      if (isEnabled) await query.refetch();
    },
    loadMore() {
      if (!isEnabled || !hasMore || isLoadingMore) return;
      setAskingForMore(true);
      void loadMoreHistory(query).finally(() => setAskingForMore(false));
    },
  };
}

function readStatus(snapshot: { connectionStatus: string } | null): string {
  return snapshot?.connectionStatus ?? "connecting";
}
