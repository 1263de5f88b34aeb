import {
  keepPreviousData,
  useQueries,
  useQuery,
  type Query,
  type QueryClient,
  type QueryKey,
  type UseQueryOptions,
  type UseQueryResult,
} from "@tanstack/react-query";

type QueryOptions<Fetched, Data> = Omit<UseQueryOptions<Fetched, Error, Data>, "staleTime" | "refetchOnMount">;

export type ReplicaQueryOptions<Fetched, Data = Fetched> = Omit<
  QueryOptions<Fetched, Data>,
  "gcTime" | "refetchOnReconnect" | "refetchOnWindowFocus"
>;

export function replicaQueryOptions<Fetched, Data = Fetched>(
  options: ReplicaQueryOptions<Fetched, Data>,
): UseQueryOptions<Fetched, Error, Data> {
  return {
    ...options,
    gcTime: Infinity,
    staleTime: Infinity,
    refetchOnMount: true,
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
  };
}

/**
 * A query that the host keeps current by pushes: its data never goes, and it fetches again only what was marked as
 * outdated. To ask a host, use `useHostQuery`; this one also asks while its panel is hidden.
 */
export function useReplicaQuery<Fetched, Data = Fetched>(
  options: ReplicaQueryOptions<Fetched, Data>,
): UseQueryResult<Data> {
  return useQuery(replicaQueryOptions(options));
}

/** How long what was fetched may be shown without asking again: for a time, or for good once it cannot change. */
type Freshness<Fetched> = { staleTimeMs: number } | { immutableWhen: (data: Fetched) => boolean };

export type FetchQueryOptions<Fetched, Data = Fetched> = QueryOptions<Fetched, Data> &
  Freshness<Fetched> & {
    /** A list stays on screen until the one for another search has come. */
    dataShape: "list" | "value";
  };

export function fetchQueryOptions<Fetched, Data = Fetched>({
  dataShape,
  ...options
}: FetchQueryOptions<Fetched, Data>): UseQueryOptions<Fetched, Error, Data> {
  const shape = dataShape === "list" ? { placeholderData: keepPreviousData } : {};
  if ("immutableWhen" in options) {
    const { immutableWhen, ...query } = options;
    return {
      ...query,
      ...shape,
      refetchOnMount: true,
      staleTime: ({ state: { data } }: Query<Fetched>) => (data !== undefined && immutableWhen(data) ? Infinity : 0),
    };
  }
  const { staleTimeMs, ...query } = options;
  if (!Number.isFinite(staleTimeMs)) throw new Error("Fetch queries must declare a finite staleTimeMs.");
  return { ...query, ...shape, refetchOnMount: "always", staleTime: staleTimeMs };
}

/**
 * For `placeholderData`: what was found last stays until there is an answer, but only where the key begins in the same
 * way. What was found on another host, or in another directory, means something else here.
 */
export const keepWhatWasFoundIn =
  (...keyStart: QueryKey) =>
  <Data>(found: Data | undefined, foundBy: { queryKey: QueryKey } | undefined): Data | undefined =>
    keyStart.every((part, index) => foundBy?.queryKey[index] === part) ? found : undefined;

/** A query that asks whenever it is shown. To ask a host, use `useHostQuery`, which waits for the connection. */
export function useFetchQuery<Fetched, Data = Fetched>(
  options: FetchQueryOptions<Fetched, Data>,
  queryClient?: QueryClient,
): UseQueryResult<Data> {
  return useQuery(fetchQueryOptions(options), queryClient);
}

/** Several of them at once, in their order. */
export function useFetchQueries<Fetched, Data = Fetched>(
  list: readonly FetchQueryOptions<Fetched, Data>[],
): UseQueryResult<Data>[] {
  return useQueries({ queries: list.map((options) => fetchQueryOptions(options)) });
}
