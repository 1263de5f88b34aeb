import {
  buildAbsoluteExplorerPath,
  isExplorerPathWithin,
  toFileTabPath,
} from "@/panels/workspace-files/explorer-paths";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllTabs } from "@/session/workspace-layout/layout";
import { moveFileEditor } from "./file-editors";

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
  for (const { tabId, target } of collectAllTabs(getWorkspaceLayout(workspaceKey).root)) {
    if (target.kind !== "file") continue;
    const toName = [toFileTabPath, toAbsolutePath].find((name) => isExplorerPathWithin(target.path, name(from)));
    if (!toName) continue;
    const path = toName(to) + target.path.slice(toName(from).length);
    moveFileEditor({ serverId, workspaceId, tabId, cwd: workspaceRoot, path: target.path }, path);
    replaceTab(workspaceKey, tabId, { ...target, path });
  }
}
