/*
 * Describes the query for a checkout's diff, which is filled by pushes from the host and not by
 * fetching, and turns its data into a result with plain defaults. The subscription ID is derived
 * from the query key, so what is subscribed to and what is cached go together.
 */
import { skipToken } from "@tanstack/query-core";
import type { HostQueryOptions } from "@/host-runtime/use-host-query";
import type { CheckoutDiffCompare, CheckoutDiffFile, CheckoutError } from "@/protocol/checkout-records";
import { checkoutDiffQueryKey } from "@/replica/server-data/query-keys";
import { checkoutDiffPushRoute } from "@/replica/server-data/server-data-route";
import { shareCheckoutDiff, type CheckoutDiff } from "@/replica/server-data/share-diff";

export interface ComparedDiff {
  serverId: string;
  cwd: string;
  mode: CheckoutDiffCompare["mode"];
  /** Only counts in mode "base". */
  baseRef?: string | null | undefined;
  ignoreWhitespace?: boolean | undefined;
}

/** For `useHostQuery`: the host sends the diff, and sends it again with every change, as long as a reader is enabled. */
export function checkoutDiffQuery({
  serverId,
  cwd,
  enabled,
  ...comparison
}: ComparedDiff & { enabled: boolean }): HostQueryOptions<CheckoutDiff> {
  const { mode, ignoreWhitespace = false } = comparison;
  // In mode "base", " main " becomes "main" and a blank name becomes undefined. In another mode
  // the name is dropped, so that a leftover one cannot split the cache into several entries for
  // the same diff.
  const baseRef = (mode === "base" && comparison.baseRef?.trim()) || undefined;
  const queryKey = checkoutDiffQueryKey(serverId, cwd, mode, baseRef, ignoreWhitespace);
  return {
    isPushed: true,
    queryKey,
    enabled,
    queryFn: skipToken,
    // Merges a pushed diff with the one before it; the first time, `previous` is undefined.
    structuralSharing: (previous: unknown, next: unknown) =>
      shareCheckoutDiff(previous as CheckoutDiff | undefined, next as CheckoutDiff),
    meta: checkoutDiffPushRoute({
      enabled,
      serverId,
      subscriptionId: `checkoutDiff:${JSON.stringify(queryKey)}`,
      cwd,
      compare: { mode, ...(baseRef && { baseRef }), ignoreWhitespace },
    }),
  };
}

export interface CheckoutDiffResult {
  files: CheckoutDiffFile[];
  payloadError: CheckoutError | null;
  diffTooLarge: boolean;
  /** True until the host has sent the diff once. */
  isLoading: boolean;
}

/**
 * One array for all empty results, so that its identity stays the same between renders. It must
 * not be changed in place.
 */
const none: CheckoutDiffFile[] = [];

export function deriveCheckoutDiffResult(diff: CheckoutDiff | undefined): CheckoutDiffResult {
  return {
    files: diff?.files ?? none,
    payloadError: diff?.error ?? null,
    diffTooLarge: diff?.diffTooLarge === true,
    isLoading: diff === undefined,
  };
}
