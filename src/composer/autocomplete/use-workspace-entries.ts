import { useQuery } from "@tanstack/react-query";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import { keepWhatWasFoundIn } from "@/replica/server-data/use-server-data";
import { requireClient } from "@/session/require-client";
import { useDebouncedValue } from "@/ui/use-debounced-value";

export interface WorkspaceEntrySuggestion {
  /** Below the folder that was searched. */
  path: string;
  kind: "file" | "directory";
}

type Suggestions = Awaited<ReturnType<DaemonClient["getDirectorySuggestions"]>>;

/** Older hosts know directories only. */
export function mapDirectorySuggestionsToEntries({
  entries,
  directories,
}: Pick<Suggestions, "entries" | "directories">): WorkspaceEntrySuggestion[] {
  if (entries.length > 0) return entries;
  return directories.map((path) => ({ path, kind: "directory" }));
}

const NONE: WorkspaceEntrySuggestion[] = [];

interface Search {
  serverId: string;
  cwd: string;
  /** As it is being typed. */
  query: string;
  enabled: boolean;
}

/** The files and folders that a mention may mean, the best first. Those of the last search stay until others come. */
export function useWorkspaceEntries({ serverId, cwd, query: typed, enabled }: Search) {
  const query = useDebouncedValue(typed, 180);
  const canAsk = useCanAskHost(serverId);
  const { data, isPending, isLoading, isPlaceholderData, error } = useQuery({
    // The last two say that files and directories are searched.
    queryKey: ["directorySuggestions", serverId, cwd, query, true, true],
    queryFn: async () => {
      const search = { cwd, query, limit: 50, includeFiles: true, includeDirectories: true };
      const found = await requireClient(serverId).getDirectorySuggestions(search);
      if (found.error) throw new Error(found.error);
      return mapDirectorySuggestionsToEntries(found);
    },
    // Asks when typing pauses, and no longer for what was typed before.
    enabled: enabled && canAsk && query === typed && cwd !== "",
    placeholderData: keepWhatWasFoundIn("directorySuggestions", serverId, cwd),
    // The same text typed again is answered at once.
    staleTime: 15_000,
    retry: false,
  });
  return {
    entries: data ?? NONE,
    /** They were found for what is typed by now. */
    isUpToDate: query === typed && !isPlaceholderData,
    isLoading: isPending || isLoading,
    errorMessage: error ? toErrorMessage(error) : undefined,
  };
}
