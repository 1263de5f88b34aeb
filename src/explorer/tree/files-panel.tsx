/*
 * Connects the file tree to the pane it stands in. The pane context names the server and
 * workspace, from which the root directory and the chat action are looked up. Paths that the tree
 * reports go back to the pane as file targets, after conversion to the form that tabs use.
 */
import { useTranslation } from "react-i18next";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { toFileTabPath } from "@/panels/workspace-files/explorer-paths";
import { useAddFileToChat } from "@/panels/workspace-files/use-add-file-to-chat";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { ExplorerNotice } from "./explorer-notice";
import { FileExplorerPane } from "./file-explorer-pane";

/** The tree of files in a tab, or in the explorer. */
export function FilesPanel() {
  const { t } = useTranslation();
  usePaneTarget("files");
  const { serverId, workspaceId, openPreferredTarget, openTargetToSide } = usePaneContext();
  const workspaceRoot = useWorkspaceDirectory(serverId, workspaceId);
  const { addFile, canAddToChat } = useAddFileToChat({ serverId, workspaceId });
  // Stands after all the hooks, so their order stays the same whether or not the directory is
  // known.
  if (!workspaceRoot) return <ExplorerNotice text={t("panels.file.directoryMissing")} />;
  // Opening to the side and adding to the chat are passed as undefined where they are not
  // possible.
  return (
    <FileExplorerPane
      serverId={serverId}
      workspaceId={workspaceId}
      workspaceRoot={workspaceRoot}
      onOpenFile={(path) => openPreferredTarget({ kind: "file", path: toFileTabPath(path) }, "explorerFiles")}
      onOpenFileToSide={openTargetToSide && ((path) => openTargetToSide({ kind: "file", path: toFileTabPath(path) }))}
      onAddToChat={canAddToChat ? (path) => void addFile(path) : undefined}
    />
  );
}
