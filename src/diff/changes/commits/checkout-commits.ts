import type { CheckoutCommitEntry } from "@/protocol/checkout-records";
import { checkoutCommitsQueryKey } from "@/replica/server-data/query-keys";
import type { FetchQueryOptions } from "@/replica/server-data/use-server-data";
import { requireClient } from "@/session/require-client";

export interface CheckoutCommit extends CheckoutCommitEntry {
  isOnBase: boolean;
}

export interface CheckoutCommitsData {
  baseRef: string | null;
  /** Newest first. */
  commits: CheckoutCommit[];
}

export type CheckoutCommitsQueryResult =
  /** The host is too old to tell. */
  | { status: "unsupported" }
  | { status: "loaded"; data: CheckoutCommitsData }
  /** Not asked for. */
  | { status: "idle" }
  | { status: "connecting" }
  | { status: "error"; error: Error }
  | { status: "loading" };

interface Known {
  enabled: boolean;
  capabilityPresent: boolean;
  canFetch: boolean;
  data: CheckoutCommitsData | undefined;
  /** The data are those of another checkout. */
  isPlaceholderData: boolean;
  error: Error | null;
}

/** What was loaded once is shown, whatever becomes of the connection. */
export function resolveCheckoutCommitsQueryResult(known: Known): CheckoutCommitsQueryResult {
  const { enabled, capabilityPresent, canFetch, data, isPlaceholderData, error } = known;
  if (!capabilityPresent) return { status: "unsupported" };
  if (data && !isPlaceholderData) return { status: "loaded", data };
  if (!enabled) return { status: "idle" };
  if (!canFetch) return { status: "connecting" };
  return error ? { status: "error", error } : { status: "loading" };
}

const FRESH_MS = 30_000;

export const checkoutCommitsQuery = (serverId: string, cwd: string): FetchQueryOptions<CheckoutCommitsData> => ({
  queryKey: checkoutCommitsQueryKey(serverId, cwd),
  dataShape: "list",
  staleTimeMs: FRESH_MS,
  async queryFn() {
    const { baseRef, commits } = await requireClient(serverId, "Host disconnected").listCheckoutCommits(cwd);
    return {
      baseRef,
      commits: commits.map(({ isOnBase, ...commit }) => {
        if (isOnBase === undefined) throw new Error("Host omitted commit base classification");
        return { ...commit, isOnBase };
      }),
    };
  },
});
