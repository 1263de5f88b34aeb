import { deriveWorkspacePaneState, type WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import {
  collectAllPanes,
  findPaneById,
  type WorkspaceLayout,
  type WorkspacePane,
} from "@/session/workspace-layout/layout";

export interface PaneInUse {
  pane: WorkspacePane;
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTab: WorkspacePaneTabDescriptor | null;
}

/** The pane that the person works in, or that gets the focus back from whatever has taken it for a while. */
export function resolvePaneInUse(layout: WorkspaceLayout, restorePaneId: string | null = null): PaneInUse {
  const { root, focusedPaneId } = layout;
  const pane = findPaneById(root, focusedPaneId ?? restorePaneId) ?? collectAllPanes(root)[0]!;
  const { tabs, activeTab } = deriveWorkspacePaneState({ pane, tabs: pane.tabs });
  return { pane, tabs: tabs.map(({ descriptor }) => descriptor), activeTab: activeTab?.descriptor ?? null };
}

/** The same, as it is now. */
export function findPaneInUse(workspaceKey: string): PaneInUse {
  const { getWorkspaceLayout, focusRestorationByWorkspace } = getWorkspaceLayoutStore().getState();
  return resolvePaneInUse(getWorkspaceLayout(workspaceKey), focusRestorationByWorkspace[workspaceKey]?.restorePaneId);
}
