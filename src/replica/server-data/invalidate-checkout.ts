import type { QueryClient } from "@tanstack/query-core";
import { checkoutFamilies, invalidateFamilies } from "./invalidate-after-reconnect";
import { draftAgentCommandsCheckoutScope } from "./query-keys";

interface Checkout {
  serverId: string;
  cwd: string;
}

/** After an action of ours has changed the checkout. What a commit holds never changes. */
export function invalidateCheckoutGitQueriesForClient(
  queryClient: QueryClient,
  { serverId, cwd }: Checkout,
): Promise<void> {
  return invalidateFamilies(queryClient, [...checkoutFamilies, "checkoutDiff"], serverId, cwd);
}

export function invalidatePrPaneTimelineForCheckout(
  queryClient: QueryClient,
  { serverId, cwd }: Checkout,
): Promise<void> {
  return invalidateFamilies(queryClient, ["prPaneTimeline", "prPanePipeline"], serverId, cwd);
}

/** Another branch may bring other commands along. */
export function resetDraftAgentCommandsForCheckout(queryClient: QueryClient, checkout: Checkout): Promise<void> {
  return queryClient.resetQueries({ queryKey: draftAgentCommandsCheckoutScope(checkout) });
}
