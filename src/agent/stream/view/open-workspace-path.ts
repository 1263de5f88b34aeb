import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import {
  normalizeWorkspaceFileLocation,
  type WorkspaceFileLocation,
} from "@/session/workspace-tabs/workspace-file-location";
import { createWorkspaceFileTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { normalizeInlinePathTarget } from "../../messages/links/file-link-grammar";

export type OpenWorkspaceFile = (request: { location: WorkspaceFileLocation; disposition: string }) => void;

interface PathToOpen {
  target: { path: string; lineStart?: number | undefined; lineEnd?: number | undefined };
  /** Where the person wants it to open. */
  disposition: string;
  serverId: string;
  workspaceId: string | undefined;
  cwd: string;
  /** Opens files in the screen around the conversation. */
  onOpenWorkspaceFile: OpenWorkspaceFile | undefined;
}

/** Opens what an agent has named: a file in a tab, a folder in the workspace's explorer. */
export function openWorkspacePath(path: PathToOpen): void {
  const { target, disposition, serverId, workspaceId, cwd, onOpenWorkspaceFile } = path;
  const place = normalizeInlinePathTarget(target.path, cwd);
  if (!place) return;
  if (!place.file) {
    if (workspaceId)
      getWorkspaceLayoutStore().getState().showExplorerSidebar(buildWorkspaceKey({ serverId, workspaceId }));
    return;
  }
  const location = normalizeWorkspaceFileLocation({ ...target, path: place.file });
  if (!location) return;
  if (onOpenWorkspaceFile) onOpenWorkspaceFile({ location, disposition });
  else if (workspaceId) navigateToWorkspace({ serverId, workspaceId, target: createWorkspaceFileTabTarget(location) });
}
