/*
 * Finds the entry of one provider for a directory, first in the live snapshot and, while that has
 * no entries, in the one kept in the cache. The cache is read through a query of its own, which is
 * switched off once live entries are there.
 */
import { useQuery } from "@tanstack/react-query";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { replaceProviderSnapshotIcons } from "@/replica/providers/host-provider-icons";
import { providerSnapshotCache } from "@/replica/providers/provider-snapshot-cache";
import { normalizeWorkspacePath } from "@/session/workspace-identity";
import { useProvidersSnapshot } from "../snapshot/use-providers-snapshot";

/**
 * What one provider offers in a directory. Until the host has spoken that is what it offered last, so that nothing moves
 * when it does.
 */
export function useKnownProvider(serverId: string, directory: string | undefined, provider: string | undefined) {
  const snapshot = useProvidersSnapshot(serverId, { cwd: directory, enabled: provider !== undefined });
  const { entries, isLoading, isRefreshing, refresh, refetchIfStale } = snapshot;
  const cwd = normalizeWorkspacePath(directory);
  const { data: remembered } = useQuery<readonly ProviderSnapshotEntry[]>({
    queryKey: ["keptProvidersSnapshot", serverId, cwd],
    enabled: provider !== undefined && entries === undefined,
    async queryFn() {
      // Nothing kept becomes an empty list, since a query function must not resolve to undefined.
      const kept = (await providerSnapshotCache.read(serverId, cwd))?.entries ?? [];
      replaceProviderSnapshotIcons(serverId, kept);
      return kept;
    },
  });
  // Only missing live entries fall back to the remembered ones. An empty live list is an answer,
  // so a provider that the host no longer lists is not brought back from the cache.
  const entry = (entries ?? remembered)?.find((each) => each.provider === provider);
  return { entry, isLoading, isRefreshing, refresh, refetchIfStale };
}
