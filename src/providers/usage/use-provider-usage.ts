/*
 * Loads a host's provider usage through the query cache and reduces connection, host support and
 * query state to one view: loading, error or ready. The hook's own query and its refresh share one
 * key and one query function, so a refreshed answer reaches whatever shows that host. Callers get
 * the view, the refresh function and whether a refresh can do anything.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { providerUsageCopy } from "./provider-usage-copy";

type UsagePayload = PayloadOf<"provider.usage.list.response">;

export type ProviderUsageView =
  | { kind: "loading" }
  | { kind: "error"; message: string }
  | { kind: "ready"; payload: UsagePayload; isRefreshing: boolean };

/**
 * Five minutes.
 */
export const PROVIDER_USAGE_STALE_TIME_MS = 300_000;

export const providerUsageQueryKey = (serverId: string | null) => ["providerUsage", serverId ?? ""] as const;

export const fetchProviderUsage = (client: Pick<DaemonClient, "listProviderUsage">) => client.listProviderUsage();

/** What is left of the person's plans with a host's providers. An answer that has come stays when a later one fails. */
export function useProviderUsage(serverId: string | null, { enabled = true }: { enabled?: boolean } = {}) {
  const host = serverId ?? "";
  const isConnected = useHostRuntimeIsConnected(host);
  const canAsk = useCanAskHost(host);
  const isSupported = useHostFeature(host, "providerUsageList");
  // Leaves out the enabled option, so refresh also works for a caller that has switched the
  // automatic query off.
  const canFetch = isConnected && isSupported;
  const queryClient = useQueryClient();

  // The client is looked up when a request runs, not at render, so a request uses the client of
  // that moment.
  const queryFn = useCallback(
    async () => fetchProviderUsage(requireClient(host, providerUsageCopy.clientUnavailable)),
    [host],
  );
  const { data, error, isFetching } = useQuery({
    queryKey: providerUsageQueryKey(host),
    queryFn,
    enabled: enabled && canAsk && isSupported,
    staleTime: PROVIDER_USAGE_STALE_TIME_MS,
  });

  /** Asks in any case, and fails as the request does. */
  const refresh = useCallback(async () => {
    if (!canFetch) return;
    const queryKey = providerUsageQueryKey(host);
    // Marks the cached answer as stale; otherwise fetchQuery would return one younger than five
    // minutes without asking. With refetchType "none" the mounted query doesn't start a request of
    // its own.
    await queryClient.invalidateQueries({ queryKey, exact: true, refetchType: "none" });
    await queryClient.fetchQuery({ queryKey, queryFn, staleTime: PROVIDER_USAGE_STALE_TIME_MS });
  }, [canFetch, host, queryClient, queryFn]);

  let view: ProviderUsageView = { kind: "loading" };
  // The order sets what wins: a lost connection or an unsupported host hides even cached data, and
  // data hides the error of a failed refetch.
  if (!isConnected) view = { kind: "error", message: providerUsageCopy.hostUnavailable };
  else if (!isSupported) view = { kind: "error", message: providerUsageCopy.hostUpgradeRequired };
  else if (data) view = { kind: "ready", payload: data, isRefreshing: isFetching };
  else if (error) view = { kind: "error", message: toErrorMessage(error) };
  return { view, refresh, canFetch };
}
