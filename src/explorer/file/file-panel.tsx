import { useTranslation } from "react-i18next";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { resolveFilePreviewReadTarget } from "@/session/file-preview-target";
import { ExplorerNotice } from "../tree/explorer-notice";
import { FilePane } from "./file-pane";

/** A file in a tab. */
export function FilePanel() {
  const { t } = useTranslation();
  const location = usePaneTarget("file");
  const { serverId, workspaceId, tabId, fileNavigationRevision } = usePaneContext();
  const workspaceRoot = useWorkspaceDirectory(serverId, workspaceId);
  if (!workspaceRoot) return <ExplorerNotice text={t("panels.file.directoryMissing")} />;
  const readTarget = resolveFilePreviewReadTarget({ path: location.path, workspaceRoot });
  return (
    <FilePane
      key={`${readTarget?.cwd}:${readTarget?.path}`}
      panel={{ serverId, workspaceId, tabId }}
      readTarget={readTarget}
      location={location}
      navigationRevision={fileNavigationRevision}
    />
  );
}
