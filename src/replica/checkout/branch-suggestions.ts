import { requireClient } from "@/session/require-client";
import { branchSuggestionsQueryKey } from "../server-data/query-keys";

interface Search {
  serverId: string;
  cwd: string;
  /** Empty for all. */
  query?: string;
  limit: number;
}

/** The branches of a repository, for `useHostQuery`: to check one out, or to start a worktree from it. */
export function branchSuggestionsQuery({ serverId, cwd, query = "", limit }: Search) {
  return {
    queryKey: branchSuggestionsQueryKey({ serverId, cwd, query, limit }),
    dataShape: "value" as const,
    staleTimeMs: 15_000,
    async queryFn() {
      const answer = await requireClient(serverId).getBranchSuggestions({ cwd, limit, ...(query && { query }) });
      if (answer.error) throw new Error(answer.error);
      return answer;
    },
  };
}
