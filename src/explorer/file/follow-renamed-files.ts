import {
  buildAbsoluteExplorerPath,
  isExplorerPathWithin,
  toFileTabPath,
} from "@/panels/workspace-files/explorer-paths";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllTabs } from "@/session/workspace-layout/layout";
import { moveFileEditors } from "./file-editors";

interface Rename extends WorkspacePlace {
  workspaceRoot: string;
  /** Of a file, or of a folder with all that is in it. */
  from: string;
  to: string;
}

/** What is open stays open under its new name. Otherwise its tab would say that the file was deleted. */
export function followRenamedFiles({ serverId, workspaceId, workspaceRoot, from, to }: Rename): void {
  const workspaceKey = buildWorkspaceKey({ serverId, workspaceId });
  const { getWorkspaceLayout, replaceTab } = getWorkspaceLayoutStore().getState();
  const toAbsolutePath = (entryPath: string) => buildAbsoluteExplorerPath({ workspaceRoot, entryPath });
  const rename = (path: string) => {
    const toName = [toFileTabPath, toAbsolutePath].find((name) => isExplorerPathWithin(path, name(from)));
    return toName && toName(to) + path.slice(toName(from).length);
  };
  // First, so that the tabs find them under their new names.
  moveFileEditors({ serverId, cwd: workspaceRoot }, rename);
  for (const { tabId, target } of collectAllTabs(getWorkspaceLayout(workspaceKey).root)) {
    const path = target.kind === "file" ? rename(target.path) : undefined;
    if (target.kind === "file" && path) replaceTab(workspaceKey, tabId, { ...target, path });
  }
}
