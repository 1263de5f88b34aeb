/*
 * Tells whether a checkout has a pull request that can be named, and opens a workspace's own once
 * the stored layout, the caller's consent and the pull request are all there.
 */
import { useEffect } from "react";
import { useCheckoutPrStatusQuery } from "@/host-runtime/checkout/use-checkout-pr-status";
import type { AskedCheckout } from "@/host-runtime/checkout/use-checkout-status";
import { autoOpenWorkspacePullRequest } from "@/panels/open-targets/open-workspace-target";
import { useWorkspaceLayoutStoreHydrated } from "@/session/workspace-layout/use-layout-store";
import { useSettings } from "@/ui/settings/use-settings";
import { getPullRequestIdentity } from "./pull-request-identity";

export function useHasPullRequest(checkout: AskedCheckout): boolean {
  return getPullRequestIdentity(useCheckoutPrStatusQuery(checkout).status) !== null;
}

/** Opens a workspace's pull request in the background. The layout remembers that it has, so it stays closed once closed. */
export function usePullRequestAutoAdd({
  workspaceKey,
  hasPullRequest,
  enabled,
}: {
  workspaceKey: string | null;
  hasPullRequest: boolean;
  enabled: boolean;
}): void {
  const isHydrated = useWorkspaceLayoutStoreHydrated();
  const destination = useSettings(({ pullRequestOpenLocation }) => pullRequestOpenLocation);
  // Before the layout is loaded, it can't tell whether this was done already. The effect runs
  // again when any input changes, the destination too, so opening only once rests on
  // autoOpenWorkspacePullRequest.
  useEffect(() => {
    if (isHydrated && enabled && hasPullRequest) autoOpenWorkspacePullRequest(workspaceKey, destination);
  }, [isHydrated, enabled, hasPullRequest, workspaceKey, destination]);
}
