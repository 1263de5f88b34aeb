import { CancelledError, type QueryClient } from "@tanstack/query-core";
import { mapUnlessSame } from "@/base/map-unless-same";
import { queryClient as appQueryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { normalizeWorkspacePath } from "@/session/workspace-identity";
import {
  agentCommandsQueryRoot,
  providersSnapshotQueryKey,
  providersSnapshotQueryRoot,
} from "../server-data/query-keys";
import { replaceProviderSnapshotIcons } from "./host-provider-icons";
import { providerSnapshotCache, type ProviderSnapshotCache } from "./provider-snapshot-cache";

type SnapshotClient = Pick<DaemonClient, "getProvidersSnapshot">;

interface Place {
  serverId: string;
  /** Null for the host's home. */
  cwd: string | null;
}

interface FetchOptions extends Place {
  client: SnapshotClient;
  queryClient?: QueryClient;
  cache?: ProviderSnapshotCache;
  /** A snapshot that the host has sent unasked. Then it is asked only for content that this device lacks. */
  snapshot?: ProvidersSnapshotPayload;
  signal?: AbortSignal;
}

const placeFields = (cwd: string | null) => (cwd === null ? {} : { cwd });

/** What a host's providers offer in a directory, whole. What has not changed is not sent again. */
export async function fetchProvidersSnapshot(options: FetchOptions): Promise<ProvidersSnapshotPayload> {
  const { client, serverId, cwd, queryClient = appQueryClient, cache = providerSnapshotCache, signal } = options;
  const cached = options.snapshot ? null : await cache.read(serverId, cwd);
  const ifNoneMatch = cached && { ifNoneMatch: cached.hash };
  let snapshot = options.snapshot ?? (await client.getProvidersSnapshot({ ...placeFields(cwd), ...ifNoneMatch }));

  const { snapshotHash: hash } = snapshot;
  if (hash && !snapshot.compactSnapshot) {
    const body = cached?.hash === hash ? cached : await cache.readHash(serverId, hash);
    if (body) snapshot = { ...snapshot, compactSnapshot: body.compactSnapshot };
    // With "not modified" there is nothing more to be had: `materialize` says what is wrong.
    else if (!snapshot.notModified) snapshot = await completeSnapshot(snapshot, { ...options, queryClient, cache });
  }
  if (signal?.aborted) throw new CancelledError();

  const whole = await cache.materialize(serverId, snapshot);
  if (signal?.aborted) throw new CancelledError();
  const { compactSnapshot, snapshotHash, generatedAt, fetchedAt } = whole;
  // Not awaited, so that a slow storage holds nothing up.
  if (compactSnapshot && snapshotHash)
    void cache.write({ serverId, cwd, hash: snapshotHash, generatedAt, fetchedAt, compactSnapshot, signal });
  // Before the snapshot is published: the providers are drawn anew because of it, with these icons.
  replaceProviderSnapshotIcons(serverId, whole.entries);
  const before = queryClient.getQueryData<ProvidersSnapshotPayload>(providersSnapshotQueryKey(serverId, cwd));
  return { ...whole, entries: keepSameEntries(before, whole) };
}

/** Asks for the content that a snapshot only names. Directories that wait for the same content ask once. */
async function completeSnapshot(
  named: ProvidersSnapshotPayload,
  { client, serverId, cwd, queryClient, cache }: FetchOptions & Required<Pick<FetchOptions, "queryClient" | "cache">>,
): Promise<ProvidersSnapshotPayload> {
  const ask = () => client.getProvidersSnapshot(placeFields(cwd));
  const answer = await queryClient.fetchQuery({
    queryKey: ["providerSnapshotContent", serverId, named.snapshotHash],
    gcTime: 0,
    staleTime: 0,
    structuralSharing: false,
    retry: false,
    queryFn: async () => cache.materialize(serverId, await ask()),
  });
  if (answer.snapshotHash === named.snapshotHash) return { ...named, compactSnapshot: answer.compactSnapshot };
  // The host has something newer by now.
  return normalizeWorkspacePath(answer.cwd) === cwd ? answer : ask();
}

/** Takes over the entries in which nothing has changed, so that the components that show them are not drawn anew. */
function keepSameEntries(
  before: ProvidersSnapshotPayload | undefined,
  { snapshotHash, entries }: ProvidersSnapshotPayload,
): ProviderSnapshotEntry[] {
  if (!snapshotHash || before?.snapshotHash !== snapshotHash) return entries;
  const next = new Map(entries.map((entry) => [entry.provider, entry]));
  const isComplete = before.entries.length === entries.length && next.size === entries.length;
  if (!isComplete) return entries;
  return mapUnlessSame(before.entries, (entry) => {
    const changed = next.get(entry.provider);
    return !changed || changed.fetchedAt === entry.fetchedAt ? entry : changed;
  });
}

/** Has the host look at its providers again, all or some, and shows what it has to say so far. */
export async function refreshAndApplyProvidersSnapshot({
  client,
  queryClient = appQueryClient,
  cache,
  serverId,
  cwd,
  providers,
}: Place & {
  client: SnapshotClient & Pick<DaemonClient, "refreshProvidersSnapshot">;
  queryClient?: QueryClient;
  cache?: ProviderSnapshotCache;
  providers?: string[];
}): Promise<{ acknowledged: boolean }> {
  const answer = await client.refreshProvidersSnapshot({ ...placeFields(cwd), ...(providers && { providers }) });
  const queryKey = providersSnapshotQueryKey(serverId, cwd);
  await queryClient.cancelQueries({ queryKey, exact: true });
  await queryClient.fetchQuery({
    queryKey,
    staleTime: 0,
    structuralSharing: false,
    queryFn: ({ signal }) => fetchProvidersSnapshot({ client, queryClient, cache, serverId, cwd, signal }),
  });
  void queryClient.invalidateQueries({ queryKey: agentCommandsQueryRoot(serverId) });
  if (cwd === null) void queryClient.invalidateQueries({ queryKey: providersSnapshotQueryRoot(serverId) });
  return answer;
}

/** Has the snapshot at hand before a screen asks for it. Does nothing if there is one that counts. */
export function prefetchProvidersSnapshot(
  serverId: string,
  client: SnapshotClient,
  { cwd: directory, queryClient = appQueryClient }: { cwd?: string | null; queryClient?: QueryClient } = {},
): void {
  const cwd = normalizeWorkspacePath(directory);
  void queryClient.prefetchQuery({
    queryKey: providersSnapshotQueryKey(serverId, cwd),
    staleTime: Infinity,
    structuralSharing: false,
    queryFn: ({ signal }) => fetchProvidersSnapshot({ client, queryClient, serverId, cwd, signal }),
  });
}

/** Whether opening a list of models asks the host in any case, or only for what was marked as outdated. */
export function selectorOpenRefetchDecision({
  entries,
  selectedProvider,
}: {
  entries: readonly ProviderSnapshotEntry[] | undefined;
  selectedProvider: string | null | undefined;
}): "refetch-stale" | "refetch-always" {
  if (!selectedProvider) return "refetch-stale";
  const isKnown = entries?.some(({ provider, status }) => provider === selectedProvider && status !== "loading");
  return isKnown ? "refetch-stale" : "refetch-always";
}
