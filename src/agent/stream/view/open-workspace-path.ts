import { revealDirectory } from "@/explorer/tree/reveal-directory";
import { openExplorerSidebarView } from "@/panels/explorer-sidebar/explorer-sidebar";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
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
  /** Whether the folder is under version control: the explorer has more to show then. */
  isGit: boolean;
  isCompact: boolean;
  /** Opens files in the screen around the conversation. */
  onOpenWorkspaceFile: OpenWorkspaceFile | undefined;
}

/** Opens what an agent has named: a file in a tab, a folder in the workspace's explorer. */
export function openWorkspacePath(path: PathToOpen): void {
  const { target, disposition, serverId, workspaceId, cwd, isGit, isCompact, onOpenWorkspaceFile } = path;
  const place = normalizeInlinePathTarget(target.path, cwd);
  if (!place) return;
  if (!place.file) {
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
