import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useCallback } from "react";
import { toErrorMessage } from "@/base/error-message";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { i18n } from "@/i18n/i18n";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import {
  fetchProvidersSnapshot,
  refreshAndApplyProvidersSnapshot,
  selectorOpenRefetchDecision,
} from "@/replica/providers/provider-snapshot-query";
import { providersSnapshotQueryKey } from "@/replica/server-data/query-keys";
import { useHostFeature, useHostLacksFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { normalizeWorkspacePath } from "@/session/workspace-identity";

/**
 * Read only what you show: a component that does not read `isFetching` is not drawn anew when a host has nothing new.
 */
export interface ProvidersSnapshotAccess {
  /** Absent until the host has sent them. */
  readonly entries: ProviderSnapshotEntry[] | undefined;
  /** For the first time. */
  readonly isLoading: boolean;
  readonly isFetching: boolean;
  /** "Refresh" was pressed here, and the host has not answered yet. */
  readonly isRefreshing: boolean;
  /** Why there are no entries, or no newer ones. */
  readonly error: string | null;
  readonly supportsSnapshot: boolean;
  /** Has the host look at its providers again: at all of them, or at some. Fails as the request does. */
  readonly refresh: (providers?: string[]) => Promise<void>;
  /** To be called when a list of providers or models opens. */
  readonly refetchIfStale: (selectedProvider?: string | null) => void;
}

const selectEntries = ({ entries }: ProvidersSnapshotPayload) => entries;

/** What a host's providers offer in a directory, or in its home. The host keeps it current. */
export function useProvidersSnapshot(
  serverId: string | null | undefined,
  { cwd: directory, enabled = true }: { cwd?: string | null; enabled?: boolean } = {},
): ProvidersSnapshotAccess {
  const host = serverId ?? "";
  const cwd = normalizeWorkspacePath(directory);
  const client = useHostRuntimeClient(host);
  const supportsSnapshot = useHostFeature(host, "providersSnapshot");
  const isTooOld = useHostLacksFeature(host, "providersSnapshot");
  const queryClient = useQueryClient();

  const query = useHostQuery(host, {
    isPushed: true,
    queryKey: providersSnapshotQueryKey(host, cwd),
    enabled: enabled && supportsSnapshot,
    structuralSharing: false,
    async queryFn({ signal }): Promise<ProvidersSnapshotPayload> {
      const asked = requireClient(host, i18n.t("workspace.terminal.hostDisconnected"));
      return fetchProvidersSnapshot({ client: asked, queryClient, serverId: host, cwd, signal });
    },
    select: selectEntries,
  });

  const { mutateAsync, isPending: isRefreshing } = useMutation({
    async mutationFn(providers: string[] | undefined) {
      if (client && host)
        await refreshAndApplyProvidersSnapshot({ client, queryClient, serverId: host, cwd, providers });
    },
  });
  const refresh = useCallback((providers?: string[]) => mutateAsync(providers), [mutateAsync]);

  const refetchIfStale = useCallback(
    (selectedProvider?: string | null) => {
      const queryKey = providersSnapshotQueryKey(host, cwd);
      const entries = queryClient.getQueryData<ProvidersSnapshotPayload>(queryKey)?.entries;
      const isStaleOnly = selectorOpenRefetchDecision({ entries, selectedProvider }) === "refetch-stale";
      void queryClient.refetchQueries({ queryKey, exact: true, type: "active", ...(isStaleOnly && { stale: true }) });
    },
    [queryClient, host, cwd],
  );

  return describeAccess(query, { isTooOld, isRefreshing, supportsSnapshot, refresh, refetchIfStale });
}

/** The query notices which of its fields are read, and draws for no others. */
function describeAccess(
  query: { data: ProviderSnapshotEntry[] | undefined; isLoading: boolean; isFetching: boolean; error: Error | null },
  {
    isTooOld,
    ...rest
  }: { isTooOld: boolean } & Omit<ProvidersSnapshotAccess, "entries" | "isLoading" | "isFetching" | "error">,
): ProvidersSnapshotAccess {
  return {
    get entries() {
      return query.data;
    },
    get isLoading() {
      return query.isLoading;
    },
    get isFetching() {
      return query.isFetching;
    },
    get error() {
      if (isTooOld) return i18n.t("message.actions.forkUnavailable");
      return query.error && toErrorMessage(query.error);
    },
    ...rest,
  };
}
