import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import type { FileExplorerDirectory, FileExplorerEntry } from "@/protocol/file-messages";
import {
  buildWorkspaceExplorerStateKey,
  initialExplorerState,
  type ExplorerPlace,
  type ExplorerState,
} from "@/session/explorer-state";
import { withEntry } from "@/session/preserve-identity";
import { requireClient } from "@/session/require-client";
import { whenHostIsOnline } from "@/session/sending/wait-for-host";
import { sessionStore } from "@/session/session-store";
import { getPanelStore } from "../panel-state/panel-store";
import { withListing, withoutPendingListing, withPendingListing, withVisitedDirectory } from "./explorer-listings";
import { isExplorerPathWithin, parentExplorerPath } from "./explorer-paths";

export interface ExplorerScope extends ExplorerPlace {
  serverId: string;
}

interface ListingOptions {
  /** The person goes there; true by default. */
  setCurrentPath?: boolean;
  /** For the way back; as the option above by default. */
  recordHistory?: boolean;
  /** A failure is no reason to show an error in place of the tree. */
  isBackground?: boolean;
}

interface NewEntry {
  parentPath: string;
  name: string;
  kind: FileExplorerEntry["kind"];
}

interface EntryAnswer {
  success: boolean;
  error: string | null;
}

export type FileExplorerActions = ReturnType<typeof createFileExplorerActions>;

/**
 * What a person does with the files of a workspace. Listings go into the explorer's state in the host's session, which
 * all views of the workspace share. What happens to an entry is answered by the host: null when there is none to ask.
 */
export function createFileExplorerActions({ serverId, workspaceId, workspaceRoot }: ExplorerScope) {
  const workspaceStateKey = buildWorkspaceExplorerStateKey({ workspaceId, workspaceRoot });
  const cwd = workspaceRoot ?? "";

  function requireHost(): DaemonClient {
    if (!cwd) throw new Error(i18n.t("workspace.fileExplorer.states.unavailable"));
    return requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected"));
  }

  function update(change: (state: ExplorerState) => ExplorerState): void {
    if (workspaceStateKey === null) return;
    sessionStore
      .getState()
      .setFileExplorer(serverId, (states) =>
        withEntry(states, workspaceStateKey, change(states.get(workspaceStateKey) ?? initialExplorerState)),
      );
  }

  /** Null when it failed, which the state tells of then. */
  async function requestDirectoryListing(
    path = ".",
    { setCurrentPath = true, recordHistory = setCurrentPath, isBackground = false }: ListingOptions = {},
  ): Promise<FileExplorerDirectory | null> {
    if (workspaceStateKey === null) return null;
    const pending = { path: path || "." };
    const showError = (lastError: string | null) => !isBackground && { lastError };
    update((state) => {
      const asking = { ...withPendingListing(state, pending), ...showError(null) };
      return setCurrentPath ? withVisitedDirectory(asking, pending.path, { isRecorded: recordHistory }) : asking;
    });
    try {
      const listing = await requireHost().listDirectory(cwd, pending.path);
      update((state) => ({ ...withListing(state, pending, listing), ...showError(null) }));
      return listing;
    } catch (error) {
      const message = toErrorMessage(error) || i18n.t("workspace.fileExplorer.errors.failedToListDirectory");
      update((state) => ({ ...withoutPendingListing(state, pending), ...showError(message) }));
      return null;
    }
  }

  /**
   * Shows the directory as it is after the change, and leaves the person where they are. Also after a failure: one that
   * was refused can mean that the tree is out of date. When the answer was lost, `findMade` tells whether the change was
   * made.
   */
  async function changeEntry<Answer extends { success: boolean }>(
    parentPath: string,
    request: (client: DaemonClient) => Promise<Answer>,
    findMade: (entries: readonly FileExplorerEntry[]) => Answer | undefined = () => undefined,
  ): Promise<Answer | null> {
    const client = sessionStore.getState().sessions.get(serverId)?.client;
    if (!client || !cwd) return null;
    const list = (isBackground: boolean) =>
      requestDirectoryListing(parentPath, { setCurrentPath: false, isBackground });
    try {
      const answer = await request(client);
      if (answer.success) await list(false);
      else void list(true);
      return answer;
    } catch (error) {
      const listed = whenHostIsOnline(serverId).then((host) => host && list(true));
      const isInDoubt = error instanceof DaemonConnectionError && !(error instanceof RequestNotSentError);
      const made = isInDoubt && findMade((await listed)?.entries ?? []);
      if (made) return made;
      throw error;
    }
  }

  function isKnown({ parentPath, name }: Pick<NewEntry, "parentPath" | "name">): boolean {
    const state = sessionStore
      .getState()
      .sessions.get(serverId)
      ?.fileExplorer.get(workspaceStateKey ?? "");
    return state?.directories.get(parentPath)?.entries.some((entry) => entry.name === name) === true;
  }

  return {
    workspaceStateKey,
    requestDirectoryListing,
    isHostOnline: (): boolean => sessionStore.getState().sessions.get(serverId)?.client?.isConnected === true,

    /** Throws where there is none, with what to tell the person. */
    async requestFileDownloadToken(path: string) {
      const answer = await requireHost().requestDownloadToken(cwd, path);
      if (answer.error) throw new Error(answer.error);
      return answer;
    },

    async createEntry(entry: NewEntry) {
      const wasThere = isKnown(entry);
      return changeEntry<EntryAnswer & { path: string | null }>(
        entry.parentPath,
        (client) => client.createFileEntry({ cwd, ...entry }),
        (entries) => {
          const made = entries.find(({ name, kind }) => name === entry.name && kind === entry.kind);
          return wasThere || !made ? undefined : { success: true, error: null, path: made.path };
        },
      );
    },
    async renameEntry(entry: { path: string; name: string }) {
      const parentPath = parentExplorerPath(entry.path);
      const wasThere = isKnown({ parentPath, name: entry.name });
      return changeEntry<EntryAnswer & { renamedPath: string | null }>(
        parentPath,
        (client) => client.renameFileEntry({ cwd, ...entry }),
        (entries) => {
          const renamed = entries.find(({ name }) => name === entry.name);
          const isMade = !wasThere && renamed && !entries.some(({ path }) => path === entry.path);
          return isMade ? { success: true, error: null, renamedPath: renamed.path } : undefined;
        },
      );
    },
    duplicateEntry: async (path: string) =>
      changeEntry(parentExplorerPath(path), (client) => client.duplicateFileEntry({ cwd, path })),
    /** A deleted folder does not stay open: one of the same name begins closed. */
    deleteEntry: async (path: string) =>
      changeEntry(parentExplorerPath(path), async (client) => {
        const answer = await client.deleteFileEntry({ cwd, path });
        if (answer.success && workspaceStateKey !== null)
          getPanelStore()
            .getState()
            .setExpandedPathsForWorkspace(workspaceStateKey, (open) =>
              open.filter((openPath) => !isExplorerPathWithin(openPath, path)),
            );
        return answer;
      }),

    selectExplorerEntry: (selectedEntryPath: string | null): void =>
      update((state) => ({ ...state, selectedEntryPath })),
  };
}
