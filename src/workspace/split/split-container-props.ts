/*
 * What the web and the native container both accept: the layout and its tabs come in as data, and
 * wishes to change panes and tabs go out as callbacks with ids.
 */
import type { ReactNode } from "react";
import type { PaneContentModel } from "@/panels/panes/pane-content-model";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { SplitPosition } from "@/session/workspace-layout/layout-tree";
import type { WorkspaceLayout } from "@/session/workspace-layout/layout";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import type { WorkspaceTabActions } from "../tab-strip/workspace-tab-actions";

export interface SplitContainerProps extends WorkspacePlace {
  layout: WorkspaceLayout;
  /**
   * Finds the explorer pane, the dragged sizes and the explorer's width in the layout store.
   */
  workspaceKey: string;
  /** All tabs of the layout. */
  uiTabs: readonly WorkspaceTab[];
  /** The workspace is the one on screen. */
  isWorkspaceFocused: boolean;
  /** Stands above the panes, and not above the explorer. */
  renderMainHeader?: () => ReactNode;
  renderExplorerSidebarHeaderAction?: () => ReactNode;
  closingTabIds: ReadonlySet<string>;
  tabActions: WorkspaceTabActions;
  buildPaneContentModel: (input: { paneId: string; tab: WorkspacePaneTabDescriptor }) => PaneContentModel;
  onFocusPane: (paneId: string) => void;
  /**
   * The new pane appears at this edge of the target pane and takes the tab; joining a pane goes
   * through onMoveTabToPane.
   */
  onSplitPane: (split: { tabId: string; targetPaneId: string; position: SplitPosition }) => void;
  onSplitPaneEmpty: (split: { targetPaneId: string; position: SplitPosition }) => void;
  onMoveTabToPane: (tabId: string, paneId: string) => void;
  onSelectTabInPane: (paneId: string, tabId: string) => void;
  /**
   * Gets the shares of all children of the group, not just of the two beside the border.
   */
  onResizeSplit: (groupId: string, sizes: readonly number[]) => void;
  /** Shows nothing but the pane in use. */
  focusModeEnabled: boolean;
  onExitFocusMode: () => void;
}
