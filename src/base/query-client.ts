import { QueryClient } from "@tanstack/query-core";

/**
 * The one query cache of the app. Hosts push what changes, so nothing grows old by itself: only what was marked as
 * outdated while it was not shown is fetched again, when it is next shown. Requests run without internet too, since a
 * host may be on the same machine or network.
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
