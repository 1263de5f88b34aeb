/*
 * Creates, renames, duplicates and deletes entries through the given actions, and copies their
 * paths. Host requests pass through one helper that turns a refusal, a lost connection or a thrown
 * error into a toast and null. After a success the operations bring the local state into line: the
 * selection, the expanded folders and the open files. The returned functions are made anew on each
 * render.
 */
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { copyText } from "@/device/clipboard";
import { confirmDialog } from "@/device/confirm-dialog";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { saveModifiedPanels } from "@/panels/panes/panel-instance-attributes";
import { buildAbsoluteExplorerPath, isExplorerPathWithin } from "@/panels/workspace-files/explorer-paths";
import type { FileExplorerActions } from "@/panels/workspace-files/file-explorer-actions";
import type { FileExplorerEntry } from "@/protocol/file-messages";
import { useToast } from "@/ui/overlays/toast";
import { followRenamedFiles } from "../file/follow-renamed-files";
import { replaceExplorerPathPrefix } from "./expanded-directories";
import type { ExplorerNameDraft } from "./list-rows";
import { getSelectedPath, type ExplorerStatePlace } from "./use-explorer-state";

interface Options extends ExplorerStatePlace {
  /**
   * Without it a rename still happens, but open files are not made to follow it.
   */
  workspaceId?: string | undefined;
  workspaceRoot: string;
  actions: FileExplorerActions;
  /**
   * The set as of the render. After a rename it still holds the old paths, and the code below
   * relies on that.
   */
  expandedPaths: ReadonlySet<string>;
  openFile: (path: string) => void;
}

/**
 * The least that an answer must have. The helper is generic over it, so callers keep further
 * fields such as the new path.
 */
interface Answer {
  success: boolean;
  error: string | null;
}

/** What changes files on the host, and tells the person when it could not. */
export function useEntryOperations(options: Options) {
  const { serverId, workspaceId, workspaceStateKey, workspaceRoot, actions, expandedPaths, openFile } = options;
  const { t } = useTranslation();
  const toast = useToast();

  /** Null when it failed, or the host is not connected. */
  async function attempt<Given extends Answer>(request: Promise<Given | null>, failed: string): Promise<Given | null> {
    try {
      const answer = await request;
      if (answer?.success) return answer;
      // A null answer means that the host is not connected. An empty error text falls back to the
      // general message, as does a missing one.
      toast.error(answer ? answer.error || failed : t("workspace.terminal.hostDisconnected"));
    } catch (error) {
      toast.error(toErrorMessage(error) || failed);
    }
    return null;
  }

  async function create(parentPath: string, kind: FileExplorerEntry["kind"], name: string): Promise<boolean> {
    const answer = await attempt(
      actions.createEntry({ parentPath, name, kind }),
      t("workspace.fileExplorer.errors.createFailed"),
    );
    // A new file is selected and opened at once. A new folder leaves the selection as it was.
    if (answer?.path && kind === "file") {
      actions.selectExplorerEntry(answer.path);
      openFile(answer.path);
    }
    // True even if the answer has no path, because the entry was made and the name must not be
    // asked for again.
    return answer !== null;
  }

  async function rename({ path, kind }: FileExplorerEntry, name: string): Promise<boolean> {
    const failed = t("workspace.fileExplorer.errors.renameFailed");
    // Afterwards the old name leads nowhere.
    await saveModifiedPanels(serverId);
    const answer = await attempt(actions.renameEntry({ path, name }), failed);
    if (!answer) return false;
    const { renamedPath } = answer;
    // The host reports success but no new path, so nothing local can be moved. The toast says so,
    // yet the result is true, as another try would start from a name that may be gone.
    if (!renamedPath) {
      toast.error(failed);
      return true;
    }
    if (workspaceId) followRenamedFiles({ serverId, workspaceId, workspaceRoot, from: path, to: renamedPath });
    // Maps the entry and what lies below it, and leaves other paths alone. With docs/old renamed
    // to docs/new, docs/old/a.md becomes docs/new/a.md.
    const moved = (old: string) =>
      isExplorerPathWithin(old, path) ? replaceExplorerPathPrefix(old, path, renamedPath) : old;
    // Read from the store after the host's answer, so a selection made while the rename was under
    // way counts.
    const selected = getSelectedPath(options);
    if (kind === "directory") {
      getPanelStore()
        .getState()
        .setExpandedPathsForWorkspace(workspaceStateKey, (open) => open.map(moved));
      // Open folders below the renamed one need listings under their new paths. The filter tests
      // old paths, so it has to come before the mapping.
      const open = [...expandedPaths].filter((old) => isExplorerPathWithin(old, path)).map(moved);
      await Promise.all(
        open.map((directory) =>
          actions.requestDirectoryListing(directory, { setCurrentPath: false, isBackground: true }),
        ),
      );
    }
    // Covers the entry itself and a selection deep within a renamed folder. Only a renamed file is
    // opened again under its new path.
    if (selected !== null && isExplorerPathWithin(selected, path)) {
      actions.selectExplorerEntry(moved(selected));
      if (kind === "file") openFile(renamedPath);
    }
    return true;
  }

  return {
    /** False when it did not come to pass, and the name is worth another try. */
    commitName: (draft: ExplorerNameDraft, name: string): Promise<boolean> =>
      draft.type === "create" ? create(draft.parentPath, draft.kind, name) : rename(draft.entry, name),

    async duplicate({ path }: FileExplorerEntry): Promise<void> {
      const failed = t("workspace.fileExplorer.errors.duplicateFailed");
      const answer = await attempt(actions.duplicateEntry(path), failed);
      // Selects the copy. A success without a path gets the failure text, while a real failure has
      // already been reported by the helper.
      if (answer?.duplicatedPath) actions.selectExplorerEntry(answer.duplicatedPath);
      else if (answer) toast.error(failed);
    },

    async remove({ path, name, kind }: FileExplorerEntry): Promise<void> {
      const isConfirmed = await confirmDialog({
        title: t(`workspace.fileActions.confirmDelete.${kind === "directory" ? "folderTitle" : "fileTitle"}`),
        message: t("workspace.fileActions.confirmDelete.message", { name }),
        confirmLabel: t("workspace.fileActions.confirmDelete.confirm"),
        cancelLabel: t("workspace.fileActions.confirmDelete.cancel"),
        destructive: true,
      });
      if (!isConfirmed) return;
      const answer = await attempt(actions.deleteEntry(path), t("workspace.fileExplorer.errors.deleteFailed"));
      // Read after the dialog and the request, as the selection may have changed meanwhile. It is
      // cleared only if it lay at or below the deleted path.
      const selected = getSelectedPath(options);
      if (answer && selected !== null && isExplorerPathWithin(selected, path)) actions.selectExplorerEntry(null);
    },

    copyPath: (path: string) => copy(buildAbsoluteExplorerPath({ workspaceRoot, entryPath: path })),
    copyRelativePath: copy,
  };

  // Does not wait for the clipboard. A rejection ends in a toast, so callers have nothing to
  // catch.
  function copy(text: string): void {
    copyText(text).catch(() => toast.error(t("workspace.tabs.toasts.copyFailed")));
  }
}
