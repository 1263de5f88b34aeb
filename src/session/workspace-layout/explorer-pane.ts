/*
 * Finds the explorer's pane in a workspace's layout and tells whether it is shown.
 */
import type { WorkspaceLayoutStoreState } from "./layout-store.ts";
import { findPaneById } from "./layout.ts";
import { resolveExplorerSidebarPaneId } from "./restore-layout.ts";

export function selectExplorerSidebarPaneId(state: WorkspaceLayoutStoreState, workspaceKey: string): string | null {
  // The remembered id is only a hint, which is checked against the current layout.
  const remembered = state.explorerSidebarPaneIdByWorkspace[workspaceKey];
  return resolveExplorerSidebarPaneId(state.getWorkspaceLayout(workspaceKey), remembered);
}

export function selectIsExplorerSidebarVisible(state: WorkspaceLayoutStoreState, workspaceKey: string): boolean {
  // Read from the record itself, so a workspace without an entry there counts as not visible.
  const layout = state.layoutByWorkspace[workspaceKey];
  const pane = layout && findPaneById(layout.root, selectExplorerSidebarPaneId(state, workspaceKey));
  return Boolean(pane && !pane.hidden);
}
