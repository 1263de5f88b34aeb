import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { PaneContentModel } from "@/panels/panes/pane-content-model";
import { deriveWorkspacePaneState, type WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspacePanelHost } from "@/panels/panes/workspace-panel-host";
import type { WorkspacePane } from "@/session/workspace-layout/layout";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import type { TabDropPreview } from "../split/tab-drop-preview";

export interface ExplorerSidebarDockProps extends WorkspacePlace {
  pane: WorkspacePane;
  uiTabs: readonly WorkspaceTab[];
  isWorkspaceFocused: boolean;
  closingTabIds: ReadonlySet<string>;
  activeDragTabId: string | null;
  tabDropPreview: TabDropPreview | null;
  onSelectTab: (paneId: string, tabId: string) => void;
  onCloseTab: (tabId: string) => void;
  onCreateNewTab: () => void;
  onMoveTabToMain: (tabId: string) => void;
  onReorderTabsInPane: (paneId: string, tabIds: readonly string[]) => void;
  buildPaneContentModel: (input: { paneId: string; tab: WorkspacePaneTabDescriptor }) => PaneContentModel;
  headerAction?: ReactNode;
}

/** The explorer beside the panes, with its own tabs. */
export function ExplorerSidebarDock({
  pane,
  uiTabs,
  serverId,
  workspaceId,
  isWorkspaceFocused,
  buildPaneContentModel,
  headerAction,
}: ExplorerSidebarDockProps) {
  const { tabs, activeTabId } = deriveWorkspacePaneState({ pane, tabs: uiTabs });
  return (
    <View style={styles.dock} testID="workspace-explorer-sidebar">
      {headerAction}
      <WorkspacePanelHost
        paneId={pane.id}
        serverId={serverId}
        workspaceId={workspaceId}
        tabs={tabs.map(({ descriptor }) => descriptor)}
        activeTabId={activeTabId}
        isWorkspaceFocused={isWorkspaceFocused}
        isPaneFocused
        buildPaneContentModel={buildPaneContentModel}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ dock: { flex: 1, backgroundColor: colors.surfaceSidebar } }));
