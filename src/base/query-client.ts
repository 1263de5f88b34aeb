import { QueryClient } from "@tanstack/query-core";

/** The one query cache of the app. Hosts push what changes, so nothing grows old or is fetched again by itself. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: Infinity,
      refetchOnMount: false,
      refetchOnReconnect: false,
      refetchOnWindowFocus: false,
    },
  },
});
