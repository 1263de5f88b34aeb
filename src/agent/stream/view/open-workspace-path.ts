import { isAbsolutePath, isHomeRelativePath, locateFrom } from "@/base/absolute-path";
import { revealDirectory } from "@/explorer/tree/reveal-directory";
import { i18n } from "@/i18n/i18n";
import { openExplorerSidebarView } from "@/panels/explorer-sidebar/explorer-sidebar";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { selectWorkspaceDirectory } from "@/replica/workspace/workspace-selectors";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import {
  normalizeWorkspaceFileLocation,
  type WorkspaceFileLocation,
} from "@/session/workspace-tabs/workspace-file-location";
import { createWorkspaceFileTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { normalizeInlinePathTarget } from "../../messages/links/file-link-grammar";

export type OpenWorkspaceFile = (request: { location: WorkspaceFileLocation; disposition: string }) => void;

interface PathToOpen {
  target: { path: string; lineStart?: number | undefined; lineEnd?: number | undefined };
  /** Where the person wants it to open. */
  disposition: string;
  serverId: string;
  workspaceId: string | undefined;
  /** The agent's: a folder of the workspace, or a copy beside it. */
  cwd: string;
  /** Whether the folder is under version control: the explorer has more to show then. */
  isGit: boolean;
  isCompact: boolean;
  /** Opens files in the screen around the conversation. */
  onOpenWorkspaceFile: OpenWorkspaceFile | undefined;
  toast: ToastApi | undefined;
}

/** Opens what an agent has named: a file in a tab, a folder in the workspace's explorer. */
export function openWorkspacePath(path: PathToOpen): void {
  const { target, disposition, serverId, workspaceId, isGit, isCompact, onOpenWorkspaceFile, toast } = path;
  const agentsFolder = path.cwd.trim();
  const cwd = selectWorkspaceDirectory(sessionStore.getState(), serverId, workspaceId) ?? agentsFolder;
  const place = normalizeInlinePathTarget(locateFrom(agentsFolder, target.path.trim()), cwd);
  if (!place) return;
  if (!place.file) {
    // The explorer has only what lies in the workspace.
    if (isAbsolutePath(place.directory) || isHomeRelativePath(place.directory)) {
      toast?.error(i18n.t("agentStream.folderElsewhere", { path: place.directory }));
      return;
    }
    const workspaceKey = workspaceId ? buildWorkspaceKey({ serverId, workspaceId }) : null;
    revealDirectory({ serverId, workspaceId, workspaceRoot: cwd }, place.directory);
    openExplorerSidebarView({ view: "files", isCompact, workspaceKey, checkout: { serverId, cwd, isGit } });
    return;
  }
  const location = normalizeWorkspaceFileLocation({ ...target, path: place.file });
  if (!location) return;
  if (onOpenWorkspaceFile) onOpenWorkspaceFile({ location, disposition });
  else if (workspaceId) navigateToWorkspace({ serverId, workspaceId, target: createWorkspaceFileTabTarget(location) });
}
