import { createFewAtOnce } from "@/base/few-at-once";
import type { CheckoutDiffFile, CommitFileStat } from "@/protocol/checkout-records";
import { checkoutCommitFileDiffQueryKey, COMMIT_FILE_DIFF_STALE_TIME } from "@/replica/server-data/query-keys";
import { shareCommitFileDiff } from "@/replica/server-data/share-diff";
import type { FetchQueryOptions } from "@/replica/server-data/use-server-data";
import { requireClient } from "@/session/require-client";

/** Asked for at the same time. Each has a minute for its answer, which must not pass in a long line. */
const AT_ONCE = 8;
const inTurn = createFewAtOnce(AT_ONCE);

interface Checkout {
  serverId: string;
  cwd: string;
  enabled: boolean;
}

interface CommitFileDiff {
  file: CheckoutDiffFile | null;
}

/** What a commit did to a file never changes, so it is asked for once. */
export function commitFileDiffQuery(
  { serverId, cwd, enabled }: Checkout,
  sha: string,
  path: string,
): FetchQueryOptions<CommitFileDiff> {
  return {
    queryKey: checkoutCommitFileDiffQueryKey(serverId, cwd, sha, path),
    dataShape: "value",
    enabled,
    gcTime: COMMIT_FILE_DIFF_STALE_TIME,
    immutableWhen: ({ file }) => file !== null,
    refetchOnWindowFocus: false,
    structuralSharing: (previous, next) =>
      shareCommitFileDiff(previous as CommitFileDiff | undefined, next as CommitFileDiff),
    queryFn: ({ signal }) =>
      inTurn(async () => {
        // The panel may have been closed before its turn came.
        signal.throwIfAborted();
        return requireClient(serverId, "Host disconnected").getCommitFileDiff(cwd, sha, path);
      }),
  };
}

/** A file that the host has nothing to show of still stands in its place. Undefined: it has not answered yet. */
export function resolveCommitDiffFile(
  { path, additions, deletions, status }: CommitFileStat,
  answer: CommitFileDiff | undefined,
): CheckoutDiffFile | undefined {
  if (!answer || answer.file) return answer?.file ?? undefined;
  const isNew = status === "added";
  return { path, additions, deletions, isNew, isDeleted: status === "deleted", hunks: [], status: "binary" };
}
