/*
 * Builds the context menu of the file tree from what the host, the desktop and the caller can do.
 * An action that is not possible is left out by not passing its handler, so the conditions here
 * decide what the menu is given. Without a subject it is the menu of the empty area, which can
 * only create entries in the root. Changes go to the shared entry operations, while naming and
 * collapsing are handed back to the tree.
 */
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useFileDownload } from "@/chrome/downloads/use-file-download";
import { openDesktopTarget } from "@/device/desktop-open-targets";
import { useIsLocalDaemon } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useDesktopOpenTargets } from "@/panels/open-targets/use-desktop-open-targets";
import { useOpenDirectoryInEditor } from "@/panels/open-targets/use-open-directory-in-editor";
import { buildAbsoluteExplorerPath } from "@/panels/workspace-files/explorer-paths";
import type { FileExplorerEntry } from "@/protocol/file-messages";
import { useHostFeature } from "@/session/host-features";
import { FileActionsContextMenuContent } from "@/ui/file-actions/file-actions-menu";
import { useToast } from "@/ui/overlays/toast";
import type { MenuSubject } from "./tree-context";
import type { useEntryOperations } from "./use-entry-operations";

interface Props {
  serverId: string;
  workspaceId: string | undefined;
  workspaceRoot: string;
  /** Null for the root. */
  subject: MenuSubject | null;
  isExpanded: boolean;
  operations: ReturnType<typeof useEntryOperations>;
  onNewEntry: (parentPath: string, kind: FileExplorerEntry["kind"]) => void;
  onRename: (entry: FileExplorerEntry) => void;
  onCollapse: (path: string) => void;
  /**
   * Undefined where there is no such place to send a file; the menu then gets no handler for it.
   */
  onOpenToSide: ((path: string) => void) | undefined;
  onAddToChat: ((path: string) => void) | undefined;
}

/** One menu for the whole tree: that of the row for which it was opened. */
export function EntryMenu(props: Props) {
  const { serverId, workspaceId, workspaceRoot, subject, operations, onOpenToSide, onAddToChat } = props;
  const { t } = useTranslation();
  const toast = useToast();
  // Changing and duplicating are separate features of the host, so a host may have one without the
  // other.
  const canChange = useHostFeature(serverId, "fsEntryOps");
  const canDuplicate = useHostFeature(serverId, "fsEntryDuplicate");
  const download = useFileDownload({ serverId, workspaceId, workspaceRoot });
  const editor = useOpenDirectoryInEditor({ serverId, workspaceDirectory: workspaceRoot });
  const { targets } = useDesktopOpenTargets({ isLocalExecution: useIsLocalDaemon(serverId) });
  // Undefined if no file manager is among the targets, and then there is no action to reveal the
  // entry.
  const fileManager = targets.find(({ kind }) => kind === "file-manager");

  // Gives false where the host can't change files. Spreading false adds no props, so the callers
  // need no check of their own.
  const createIn = (parentPath: string) =>
    canChange && {
      onNewFile: () => props.onNewEntry(parentPath, "file"),
      onNewFolder: () => props.onNewEntry(parentPath, "directory"),
    };
  // This return has to stay below the hooks, since React needs the same hooks in the same order
  // whether or not there is a subject. The root's path is ".".
  if (!subject)
    return <FileActionsContextMenuContent fileKind="directory" testIDPrefix="files-empty-area" {...createIn(".")} />;

  const { entry, testID } = subject;
  const { path, name, kind } = entry;
  // A failure ends in a toast here, so the caller can drop the promise. Something thrown that is
  // no Error, or an Error that yields an empty message, gets the translated text instead.
  const reveal = () =>
    fileManager &&
    openDesktopTarget({
      editorId: fileManager.id,
      workspacePath: workspaceRoot,
      filePath: buildAbsoluteExplorerPath({ workspaceRoot, entryPath: path }),
    }).catch((error: unknown) =>
      toast.error((error instanceof Error && toErrorMessage(error)) || t("workspace.fileExplorer.errors.revealFailed")),
    );
  // Folders and files get different handlers: a folder can take new entries, collapse while it is
  // open and open in an editor, and a file can open to the side, go to the chat and be downloaded.
  // Copying paths is there for both.
  return (
    <FileActionsContextMenuContent
      fileKind={kind}
      testIDPrefix={testID}
      {...(kind === "directory"
        ? {
            ...createIn(path),
            ...(props.isExpanded && { onCollapseFolder: () => props.onCollapse(path) }),
            ...(editor && { editorTargetName: editor.targetName, onOpenInEditor: () => editor.open(path) }),
          }
        : {
            ...(onOpenToSide && { onOpenToSide: () => onOpenToSide(path) }),
            ...(onAddToChat && { onAddToChat: () => onAddToChat(path) }),
            onDownload: () => download({ fileName: name, path }),
          })}
      onCopyPath={() => operations.copyPath(path)}
      onCopyRelativePath={() => operations.copyRelativePath(path)}
      {...(fileManager && { revealTargetName: fileManager.label, onReveal: () => void reveal() })}
      {...(canChange && {
        // Renaming only tells the tree which entry is meant, since the new name is still to be
        // typed. Deleting starts the operation directly, and its promise is not awaited.
        onRename: () => props.onRename(entry),
        onDelete: () => void operations.remove(entry),
      })}
      {...(canDuplicate && { onDuplicate: () => void operations.duplicate(entry) })}
    />
  );
}
