import { useCheckoutCommitsQuery } from "@/diff/changes/commits/use-checkout-commits-query";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { useFetchQueries } from "@/replica/server-data/use-server-data";
import { useSessionStore } from "@/session/use-session-store";
import { commitFileDiffQuery, resolveCommitDiffFile } from "./commit-files";

interface CommitDiffFiles {
  /** In the commit's order, as far as they have come. */
  files: readonly CheckoutDiffFile[];
  isLoading: boolean;
  error: Error | null;
  /** The host is too old to tell. */
  capabilityMissing: boolean;
}

/** What a commit has changed, a file at a time. Asks for nothing while the panel is hidden. */
export function useCommitDiffFiles({
  serverId,
  cwd,
  sha,
}: {
  serverId: string;
  cwd: string | null;
  sha: string;
}): CommitDiffFiles {
  const canAsk = useCanAskHost(serverId);
  const hasServerInfo = useSessionStore(({ sessions }) => Boolean(sessions.get(serverId)?.serverInfo));
  const list = useCheckoutCommitsQuery({ serverId, cwd: cwd ?? "" });
  const commits = list.status === "loaded" ? list.data.commits : [];
  const summaries = commits.find((commit) => commit.sha === sha)?.files ?? [];
  const checkout = { serverId, cwd: cwd ?? "", enabled: canAsk && cwd !== null };
  const answers = useFetchQueries(summaries.map(({ path }) => commitFileDiffQuery(checkout, sha, path)));
  const isUnsupported = list.status === "unsupported";
  return {
    files: summaries.flatMap((summary, index) => resolveCommitDiffFile(summary, answers[index]?.data) ?? []),
    isLoading:
      list.status === "connecting" ||
      list.status === "loading" ||
      (isUnsupported && !hasServerInfo) ||
      // Also while the host is away: nothing is known of them then, and they are asked for once it is back.
      answers.some(({ isPending }) => isPending),
    error: list.status === "error" ? list.error : (answers.find(({ error }) => error)?.error ?? null),
    capabilityMissing: isUnsupported && hasServerInfo,
  };
}
