import { useHostProfile } from "@/host-runtime/use-hosts";
import { createFileExplorerActions, type ExplorerScope } from "@/panels/workspace-files/file-explorer-actions";
import { useDownloadStore } from "./download-store";

interface DownloadedFile {
  fileName: string;
  /** Below the workspace's root. */
  path: string;
}

/** Downloads files of a workspace. How that goes is shown by the download's own notice. */
export function useFileDownload(scope: ExplorerScope): (file: DownloadedFile) => void {
  const { serverId } = scope;
  const daemonProfile = useHostProfile(serverId) ?? undefined;
  return ({ fileName, path }) => {
    const scopeId = scope.workspaceId?.trim() || scope.workspaceRoot?.trim();
    if (!scopeId) return;
    const explorer = createFileExplorerActions(scope);
    void useDownloadStore.getState().startDownload({
      serverId,
      scopeId,
      fileName,
      path,
      daemonProfile,
      requestFileDownloadToken: (filePath) => explorer.requestFileDownloadToken(filePath),
    });
  };
}
