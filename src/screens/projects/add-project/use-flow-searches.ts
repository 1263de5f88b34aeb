import { useHostQuery } from "@/host-runtime/use-host-query";
import { requireClient } from "@/session/require-client";
import { useDebouncedValue } from "@/ui/use-debounced-value";
import type { AddProjectPage } from "./add-project-flow-state";
import type { AddProjectHost } from "./add-project-host";

const PAUSE_MS = 250;
const search = { dataShape: "value", staleTimeMs: 15_000, retry: false } as const;
const directoryPages = new Set<AddProjectPage["kind"]>(["directory-search", "github-location", "new-directory-parent"]);

/** What the host finds for the page's text. An answer counts only for the very text that it was asked for. */
export function useFlowSearches(page: AddProjectPage, host: AddProjectHost | null) {
  const hostId = "hostId" in page ? page.hostId : "";
  const typed = "query" in page ? page.query : "";
  // Together with its page, or the next page would ask for the last one's text.
  const text = `${page.id}\0${typed}`;
  const settled = useDebouncedValue(text, PAUSE_MS);
  // Who has typed nothing yet need not pause.
  const isSettled = typed === "" || text === settled;
  const searchesDirectories = directoryPages.has(page.kind);
  const searchesGithub = page.kind === "github-search" && host?.canSearchGithubRepositories === true;

  const directories = useHostQuery(hostId, {
    ...search,
    queryKey: ["add-project-flow-directories", hostId, typed],
    enabled: searchesDirectories && isSettled,
    async queryFn() {
      const options = { query: typed, includeDirectories: true, includeFiles: false, limit: 30 };
      const { entries } = await requireClient(hostId).getDirectorySuggestions(options);
      return entries.filter(({ kind }) => kind === "directory").map(({ path }) => path);
    },
  });
  const repositories = useHostQuery(hostId, {
    ...search,
    queryKey: ["add-project-flow-github", hostId, typed],
    enabled: searchesGithub && isSettled,
    queryFn: async () => requireClient(hostId).searchGithubRepositories({ query: typed, limit: 30 }),
  });

  const found = searchesGithub && isSettled ? repositories.data : undefined;
  return {
    directories: (searchesDirectories && isSettled && directories.data) || [],
    repositories: found?.repositories ?? [],
    isLoading:
      (searchesDirectories && (!isSettled || directories.isFetching)) ||
      (searchesGithub && (!isSettled || repositories.isFetching)),
    /** What would have to be done for a search. No error: an address can be cloned without. */
    notice: found?.available === false ? found.error || "GitHub search is unavailable" : null,
    error: findSearchError({
      hasDirectoryFailed: searchesDirectories && directories.isError,
      hasGithubFailed: searchesGithub && repositories.isError,
      answer: found,
    }),
  };
}

function findSearchError({
  hasDirectoryFailed,
  hasGithubFailed,
  answer,
}: {
  hasDirectoryFailed: boolean;
  hasGithubFailed: boolean;
  answer: { available: boolean; error: string | null } | undefined;
}): string | null {
  if (hasDirectoryFailed) return "Unable to search directories";
  if (hasGithubFailed) return "Unable to search GitHub repositories";
  return answer?.available ? answer.error : null;
}
