import { useMemo } from "react";
import { createFileExplorerActions, type ExplorerScope, type FileExplorerActions } from "./file-explorer-actions";

/** The same record for as long as the workspace is the same, so that effects can depend on it. */
export function useFileExplorerActions({ serverId, workspaceId, workspaceRoot }: ExplorerScope): FileExplorerActions {
  return useMemo(
    () => createFileExplorerActions({ serverId, workspaceId, workspaceRoot }),
    [serverId, workspaceId, workspaceRoot],
  );
}
