import { getPanelStore } from "@/panels/panel-state/panel-store";
import { createFileExplorerActions, type ExplorerScope } from "@/panels/workspace-files/file-explorer-actions";

/** Lets the workspace's tree show a folder: open, selected, and up to date. Nothing happens to one that is not there. */
export function revealDirectory(scope: ExplorerScope, directoryPath: string): void {
  const { workspaceStateKey, requestDirectoryListing, selectExplorerEntry } = createFileExplorerActions(scope);
  if (workspaceStateKey === null) return;
  const names = directoryPath === "." ? [] : directoryPath.split("/");
  const wayThere = names.map((_, index) => names.slice(0, index + 1).join("/"));
  getPanelStore()
    .getState()
    .setExpandedPathsForWorkspace(workspaceStateKey, (open) => [...new Set([...open, ...wayThere])]);
  for (const path of [".", ...wayThere])
    void requestDirectoryListing(path, { setCurrentPath: false, isBackground: true });
  if (names.length > 0) selectExplorerEntry(directoryPath);
}
