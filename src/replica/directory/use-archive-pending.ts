/*
 * Uses the query cache as a shared record of pending agent archives, and picks one host's agents
 * out of it.
 */
import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { ARCHIVE_AGENT_PENDING_QUERY_KEY, selectPendingArchiveAgentIds, type PendingArchives } from "./archive-pending";

export function useArchiveAgentPendingQuery() {
  return useQuery<PendingArchives>({
    queryKey: ARCHIVE_AGENT_PENDING_QUERY_KEY,
    // Starts empty like the initial data. Running it would drop what is pending, so the data never
    // goes stale.
    queryFn: () => ({}),
    initialData: {},
    staleTime: Infinity,
    gcTime: Infinity,
  });
}

export function usePendingArchiveAgentIds(serverId: string): ReadonlySet<string> {
  const { data } = useArchiveAgentPendingQuery();
  return useMemo(() => selectPendingArchiveAgentIds(data, serverId), [data, serverId]);
}
