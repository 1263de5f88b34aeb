/*
 * Connects a file tab to the pane that shows it. The tab's target and the workspace's directory
 * are resolved into what is to be read, and that, together with the tab's ids, decides whether the
 * pane goes on or starts afresh.
 */
import { useTranslation } from "react-i18next";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { resolveFilePreviewReadTarget } from "@/session/file-preview-target";
import { ExplorerNotice } from "../tree/explorer-notice";
import { getFilePanelKey } from "./file-editors";
import { FilePane } from "./file-pane";

/** A file in a tab. */
export function FilePanel() {
  const { t } = useTranslation();
  const location = usePaneTarget("file");
  const { serverId, workspaceId, tabId, fileNavigationRevision } = usePaneContext();
  const workspaceRoot = useWorkspaceDirectory(serverId, workspaceId);
  // Stands after the hooks, which React needs to run in the same order on each render.
  if (!workspaceRoot) return <ExplorerNotice text={t("panels.file.directoryMissing")} />;
  const readTarget = resolveFilePreviewReadTarget({ path: location.path, workspaceRoot });
  const panel = { serverId, workspaceId, tabId };
  // When the key changes, React drops the old pane with its state and mounts a new one. Without a
  // read target there is no such key, and the pane is drawn all the same.
  return (
    <FilePane
      key={readTarget && getFilePanelKey({ ...panel, ...readTarget })}
      panel={panel}
      readTarget={readTarget}
      location={location}
      navigationRevision={fileNavigationRevision}
    />
  );
}
