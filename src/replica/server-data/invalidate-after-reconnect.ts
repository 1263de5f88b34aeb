import type { QueryClient } from "@tanstack/query-core";

// Begin the keys of what may have changed unseen while a host was away.
export const checkoutFamilies = [
  "checkoutStatus",
  "checkoutPrStatus",
  "checkoutCommits",
  "branchSuggestions",
  "prPaneTimeline",
  "prPanePipeline",
];
const serverDataFamilies = ["providersSnapshot", "daemon-config", "daemon-pairing-offer", "checkoutDiff", "terminals"];

/** For a whole host, or for one of its directories. */
export async function invalidateFamilies(
  queryClient: QueryClient,
  families: string[],
  ...place: [serverId: string, cwd?: string]
): Promise<void> {
  await Promise.all(families.map((family) => queryClient.invalidateQueries({ queryKey: [family, ...place] })));
}

/** What was asked about the host's checkouts, but not their diffs, which the host pushes. */
export function invalidateCheckoutGitQueriesForServer(queryClient: QueryClient, serverId: string): Promise<void> {
  return invalidateFamilies(queryClient, checkoutFamilies, serverId);
}

export function invalidateServerDataQueriesAfterReconnect(host: {
  queryClient: QueryClient;
  serverId: string;
}): Promise<void> {
  return invalidateFamilies(host.queryClient, serverDataFamilies, host.serverId);
}
