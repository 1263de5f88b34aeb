import { openTargetInFocusedPane } from "@/panels/open-targets/open-workspace-target";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { normalizeWorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { createWorkspaceFileTabTarget } from "@/session/workspace-tabs/workspace-tab-target";

/** Goes to the tab that shows the file, or opens one in the pane in use. On a phone that comes forward. */
export function openWorkspaceFile(place: WorkspacePlace, path: string): void {
  getPanelStore().getState().showMobileAgent();
  const workspaceKey = buildWorkspaceTabPersistenceKey(place);
  const location = normalizeWorkspaceFileLocation({ path });
  if (workspaceKey && location) openTargetInFocusedPane(workspaceKey, createWorkspaceFileTabTarget(location));
}
