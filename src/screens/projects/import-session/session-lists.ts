import type { PayloadOf } from "@/client/message-types";
import type { RecentProviderSessionDescriptor } from "@/protocol/agent-records";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";

/** What a host answers for one provider. */
export type ProviderSessions = PayloadOf<"fetch_recent_provider_sessions_response">;

/** Where the list of one provider stands, as the query cache tells it. */
export interface SessionList {
  /** While the first answer to a new question is on its way: the answer to the one before. */
  data: ProviderSessions | undefined;
  isPlaceholderData: boolean;
  isPending: boolean;
  isError: boolean;
  isFetching: boolean;
}

type Entries = readonly ProviderSnapshotEntry[] | undefined;

/** How many sessions each provider is asked for at first. */
export const PER_PROVIDER_LIMIT = 15;
/** There are no pages: to see more, the whole list is asked for again. Hosts give 200 at most. */
export const IMPORT_SESSION_PAGE_LIMITS = [PER_PROVIDER_LIMIT, 45, 90, 200];

export function nextPageLimit(limit: number): number {
  return IMPORT_SESSION_PAGE_LIMITS.find((larger) => larger > limit) ?? limit;
}

export function hasMoreSessions(lists: readonly SessionList[], limit: number): boolean {
  if (nextPageLimit(limit) === limit) return false;
  return lists.some(({ data, isPlaceholderData }) => (data?.entries.length ?? 0) >= (isPlaceholderData ? 1 : limit));
}

export function requiresImportSessionsHostUpgrade({
  supportsSnapshot,
  workspaceId,
  supportsWorkspaceTarget,
}: {
  supportsSnapshot: boolean;
  workspaceId: string | undefined;
  supportsWorkspaceTarget: boolean;
}): boolean {
  return !supportsSnapshot || (Boolean(workspaceId) && !supportsWorkspaceTarget);
}

/** Null while it is not known. A provider that is not ready may still have sessions. */
export function resolveProvidersToFetch(supportsSnapshot: boolean, entries: Entries): string[] | null {
  if (!supportsSnapshot || !entries) return null;
  return entries.filter(({ enabled }) => enabled).map(({ provider }) => provider);
}

export function buildProviderLabelMap(entries: Entries): ReadonlyMap<string, string> {
  return new Map((entries ?? []).flatMap(({ provider, label }) => (label ? [[provider, label]] : [])));
}

/** Names a session among those of all providers. */
export function buildSessionKey({ providerId, providerHandleId }: RecentProviderSessionDescriptor): string {
  return `${providerId}:${providerHandleId}`;
}

/** The sessions of all lists, each once, the newest first. */
export function aggregateSessionEntries(lists: readonly SessionList[]): RecentProviderSessionDescriptor[] {
  const found = new Map<string, RecentProviderSessionDescriptor>();
  for (const entry of lists.flatMap(({ data }) => data?.entries ?? [])) {
    const key = buildSessionKey(entry);
    if (!found.has(key)) found.set(key, entry);
  }
  // Times are written in more than one way, so they are read, once each.
  return [...found.values()]
    .map((entry) => ({ entry, time: Date.parse(entry.lastActivityAt) || 0 }))
    .toSorted((one, other) => other.time - one.time)
    .map(({ entry }) => entry);
}

export function sumFilteredAlreadyImportedCount(lists: readonly SessionList[]): number {
  return lists.reduce((sum, { data }) => sum + (data?.filteredAlreadyImportedCount ?? 0), 0);
}

export interface ProviderErrorRow {
  provider: string;
  label: string;
}

/** The providers whose sessions are missing, wholly or in part. */
export function collectProviderErrorRows(
  providersToFetch: readonly string[] | null,
  lists: readonly SessionList[],
  labels: ReadonlyMap<string, string>,
): ProviderErrorRow[] {
  return (providersToFetch ?? [])
    .filter((_, index) => lists[index]?.isError || lists[index]?.data?.providerErrors?.length)
    .map((provider) => ({ provider, label: labels.get(provider) ?? provider }));
}
