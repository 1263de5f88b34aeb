import type { DaemonClient } from "@/client/daemon-client";
import { i18n } from "@/i18n/i18n";
import { branchSuggestionsQueryKey } from "../server-data/query-keys";

interface Search {
  /** Null while the host has none. */
  client: Pick<DaemonClient, "getBranchSuggestions"> | null;
  serverId: string;
  cwd: string;
  /** Empty for all. */
  query?: string;
  limit: number;
}

/** The branches of a repository, for `useFetchQuery`: to check one out, or to start a worktree from it. */
export function branchSuggestionsQuery({ client, serverId, cwd, query = "", limit }: Search) {
  return {
    queryKey: branchSuggestionsQueryKey({ serverId, cwd, query, limit }),
    dataShape: "value" as const,
    staleTimeMs: 15_000,
    async queryFn() {
      if (!client) throw new Error(i18n.t("common.errors.daemonClientUnavailable"));
      const answer = await client.getBranchSuggestions({ cwd, limit, ...(query && { query }) });
      if (answer.error) throw new Error(answer.error);
      return answer;
    },
  };
}
