import { QueryClient } from "@tanstack/query-core";

/**
 * The one query cache of the app. Hosts push what changes, so nothing grows old or is fetched again by itself. And
 * whoever has no internet can still reach a host on the same machine or network.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: Infinity,
      refetchOnMount: false,
      refetchOnReconnect: false,
      refetchOnWindowFocus: false,
      networkMode: "always",
    },
    mutations: { networkMode: "always" },
  },
});
