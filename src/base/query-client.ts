import { QueryClient } from "@tanstack/query-core";

/**
 * The one query cache of the app. Hosts push what changes, so nothing grows old by itself: only what was marked as
 * outdated while nobody looked is fetched again, when somebody does. And whoever has no internet can still reach a host
 * on the same machine or network.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: Infinity,
      refetchOnMount: true,
      refetchOnReconnect: false,
      refetchOnWindowFocus: false,
      networkMode: "always",
    },
    mutations: { networkMode: "always" },
  },
});
