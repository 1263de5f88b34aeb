import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";

/** What can be done to the tabs of a workspace, whatever pane they stand in. The functions stay the same for good. */
export interface WorkspaceTabActions {
  onNavigateTab: (tabId: string) => void;
  onCloseTab: (tabId: string) => void;
  onCopyResumeCommand: (agentId: string) => void;
  onCopyAgentId: (agentId: string) => void;
  onCopyTerminalId: (terminalId: string) => void;
  onCopyFilePath: (path: string) => void;
  onReloadAgent: (agentId: string) => void;
  onRenameTab: (tab: WorkspacePaneTabDescriptor) => void;
  /** The tabs are those among which the named one stands. */
  onCloseTabsToLeft: (tabId: string, tabs: readonly WorkspacePaneTabDescriptor[]) => void;
  onCloseTabsToRight: (tabId: string, tabs: readonly WorkspacePaneTabDescriptor[]) => void;
  onCloseOtherTabs: (tabId: string, tabs: readonly WorkspacePaneTabDescriptor[]) => void;
  onCreateNewTab: (place: { paneId?: string }) => void;
  onReorderTabsInPane: (paneId: string, tabIds: readonly string[]) => void;
}
