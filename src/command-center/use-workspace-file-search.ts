import { useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import { focusFileText } from "@/panels/workspace-files/focus-file-text";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { keepWhatWasFoundIn } from "@/replica/server-data/use-server-data";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { requireClient } from "@/session/require-client";
import { clearCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { useDebouncedValue } from "@/ui/use-debounced-value";
import { openWorkspaceFile } from "./open-workspace-file";
import type { FileResult } from "./results";

const TYPING_PAUSE_MS = 100;
/** The most that a host gives. */
const LIMIT = 100;

export interface WorkspaceFileSearch {
  files: readonly FileResult[];
  loading: boolean;
  error: string | null;
}

const none: readonly FileResult[] = [];

/** The name and the directory of a path, whichever slashes the host writes. */
export function describeWorkspaceFilePath(raw: string) {
  const path = raw.replaceAll("\\", "/");
  const end = path.lastIndexOf("/");
  return { path, name: path.slice(end + 1), directory: path.slice(0, Math.max(end, 0)) };
}

/**
 * The files of the workspace on screen that fit what is typed, in the host's order. What was found last stays until
 * there is an answer, but not in another workspace.
 */
export function useWorkspaceFileSearch({ enabled, query }: { enabled: boolean; query: string }): WorkspaceFileSearch {
  const { t } = useTranslation();
  const dispatcher = useKeyboardActionDispatcher();
  const hasFinePointer = useHasFinePointer();
  const { serverId = "", workspaceId = "" } = useActiveWorkspaceSelection() ?? {};
  const cwd = useWorkspaceDirectory(serverId, workspaceId);
  const canAsk = useCanAskHost(serverId);
  const hasPaused = useDebouncedValue(query, TYPING_PAUSE_MS) === query;
  const isAsked = hasPaused || query.trim() === "";
  const canSearch = enabled && canAsk && cwd !== null;
  const place = [serverId, workspaceId, cwd];
  const { data, isFetching, error } = useQuery({
    queryKey: ["workspaceFileSearch", ...(canSearch ? [...place, query] : [])],
    queryFn: async (): Promise<readonly FileResult[]> => {
      if (cwd === null) return none;
      const search = { query, cwd, includeFiles: true, includeDirectories: false, limit: LIMIT };
      const answer = await requireClient(serverId).getDirectorySuggestions(search);
      if (answer.error) throw new Error(answer.error);
      return answer.entries.map((entry) => {
        const { path, name, directory } = describeWorkspaceFilePath(entry.path);
        return {
          kind: "file",
          id: `file:${path}`,
          filePath: path,
          title: name,
          subtitle: directory,
          run() {
            clearCommandCenterFocusRestoreElement();
            openWorkspaceFile({ serverId, workspaceId }, path);
            // On a touch screen this would bring the keyboard up.
            if (hasFinePointer) focusFileText(dispatcher, path);
          },
        };
      });
    },
    enabled: canSearch && isAsked,
    // So that what was found does not come back when the next search begins.
    initialData: canSearch ? undefined : none,
    placeholderData: keepWhatWasFoundIn("workspaceFileSearch", ...place),
    // Files come and go: the next search asks anew.
    gcTime: 0,
    retry: false,
  });
  if (!canSearch) {
    // Else it would seem that there is no such file.
    const isAway = enabled && cwd !== null;
    return { files: none, loading: false, error: isAway ? t("common.errors.daemonClientUnavailable") : null };
  }
  return { files: data ?? none, loading: !isAsked || isFetching, error: error && toErrorMessage(error) };
}
