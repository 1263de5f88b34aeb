import { useCanAskHost, useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { useFetchQueries } from "@/replica/server-data/use-server-data";
import { useHostFeature } from "@/session/host-features";
import { useSessionStore } from "@/session/use-session-store";
import { checkoutCommitsQuery, commitFileDiffQuery, resolveCommitDiffFile } from "./commit-files";

interface CommitDiffFiles {
  /** In the commit's order, as far as they have come. */
  files: CheckoutDiffFile[];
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
  const isConnected = useHostRuntimeIsConnected(serverId);
  const canAsk = useCanAskHost(serverId);
  const hasServerInfo = useSessionStore(({ sessions }) => Boolean(sessions.get(serverId)?.serverInfo));
  const canList = useHostFeature(serverId, "commitBaseClassification");
  const enabled = canAsk && canList && cwd !== null;
  const checkout = { serverId, cwd: cwd ?? "", enabled };
  const list = useHostQuery(serverId, checkoutCommitsQuery(checkout));
  const summaries = list.data?.commits.find((commit) => commit.sha === sha)?.files ?? [];
  const answers = useFetchQueries(summaries.map(({ path }) => commitFileDiffQuery(checkout, sha, path)));
  return {
    files: summaries.flatMap((summary, index) => resolveCommitDiffFile(summary, answers[index]?.data) ?? []),
    isLoading: list.isLoading || (!list.data && !isConnected) || answers.some(({ isLoading }) => isLoading),
    error: list.error ?? answers.find(({ error }) => error)?.error ?? null,
    capabilityMissing: hasServerInfo && !canList,
  };
}
