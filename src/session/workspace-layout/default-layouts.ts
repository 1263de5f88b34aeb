import { newId } from "../../base/random.ts";
import { buildDeterministicWorkspaceTabId } from "../workspace-tabs/workspace-tab-ids.ts";
import { createNewWorkspaceTab, type WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { createGroupNode, createPaneNode, type CreateNodeId } from "./layout-tree.ts";
import { DEFAULT_PANE_ID, collectAllTabs, type WorkspaceLayout, type WorkspaceLayoutNode } from "./layout.ts";

/** The explorer's pane in a fresh layout. That of an older one may have another id. */
export const EXPLORER_SIDEBAR_PANE_ID = "explorer";

/** Of a workspace's pane and the explorer beside it. */
export const EXPLORER_SIZES = [0.78, 0.22];

export interface WorkspaceLayoutIds {
  createNodeId: CreateNodeId;
  createFocusRestorationToken: () => string;
}

export const defaultWorkspaceLayoutIds: WorkspaceLayoutIds = {
  createNodeId: (kind) => `${kind}_${newId()}`,
  createFocusRestorationToken: newId,
};

/** What the explorer shows when nothing else was chosen, as far as the tree does not show it already. */
export function createDefaultExplorerSidebarTabs(root?: WorkspaceLayoutNode): WorkspaceTab[] {
  const taken = new Set(root && collectAllTabs(root).map(({ tabId }) => tabId));
  const createdAt = Date.now();
  const tabs = (["files", "changes_tree"] as const).flatMap((kind) => {
    const tabId = buildDeterministicWorkspaceTabId({ kind });
    return taken.has(tabId) ? [] : [{ tabId, target: { kind }, createdAt }];
  });
  return tabs.length > 0 ? tabs : [createNewWorkspaceTab()];
}

const createMainPaneNode = () => createPaneNode({ id: DEFAULT_PANE_ID, tabs: [createNewWorkspaceTab()] });

/** One pane, and nothing in it yet. */
export function createDefaultLayout(): WorkspaceLayout {
  return { root: createMainPaneNode(), focusedPaneId: DEFAULT_PANE_ID };
}

export function createExplorerSidebarNode(root?: WorkspaceLayoutNode): WorkspaceLayoutNode {
  const tabs = createDefaultExplorerSidebarTabs(root);
  return createPaneNode({ id: EXPLORER_SIDEBAR_PANE_ID, tabs, hidden: true });
}

/** What a workspace begins with. */
export function createWorkspaceLayoutWithExplorerSidebar(): WorkspaceLayout {
  const children = [createMainPaneNode(), createExplorerSidebarNode()];
  const root = createGroupNode({ id: "workspace-root", direction: "horizontal", children, sizes: EXPLORER_SIZES });
  return { root, focusedPaneId: DEFAULT_PANE_ID };
}
