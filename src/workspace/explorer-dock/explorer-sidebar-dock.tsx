/*
 * Draws the explorer's column beside the panes, which holds a header strip with the tab rail and
 * nothing below it. The pane and the workspace's tabs go through one derivation, which yields both
 * the list of tabs and the active one, and the rail is drawn from that result. Events come back up
 * through the callbacks in the props, so no state is kept here.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { deriveWorkspacePaneState } from "@/panels/panes/pane-state";
import type { WorkspacePane } from "@/session/workspace-layout/layout";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import { WindowChromeRegion } from "@/ui/window-regions/window-chrome-region";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import type { TabDropPreview } from "../split/tab-drop-preview";
import { ExplorerSidebarTabRail } from "./explorer-tab-rail";

export interface ExplorerSidebarDockProps extends WorkspacePlace {
  pane: WorkspacePane;
  uiTabs: readonly WorkspaceTab[];
  /** A tab is being dragged, wherever it stands. */
  isDragging: boolean;
  /**
   * Names the pane it is meant for, which may be another than this one. The rail gets the
   * indicator index when paneId is this pane's id and null otherwise, so a tab dragged over
   * another pane leaves no mark here.
   */
  tabDropPreview: TabDropPreview | null;
  /**
   * Wants the pane's id as well. The rail reports a tab id alone, and the dock puts pane.id before
   * it.
   */
  onSelectTab: (paneId: string, tabId: string) => void;
  onCloseTab: (tabId: string) => void;
  onCreateNewTab: () => void;
  onMoveTabToMain: (tabId: string) => void;
  headerAction?: ReactNode;
}

/** The explorer beside the panes: its row of tabs, and below that the place over which their panels lie. */
export function ExplorerSidebarDock({ pane, uiTabs, ...props }: ExplorerSidebarDockProps) {
  const { serverId, workspaceId, tabDropPreview } = props;
  // Take the active tab from this state and not from the pane itself, so that the tab marked
  // active and the tabs listed come from the same derivation.
  const state = deriveWorkspacePaneState({ pane, tabs: uiTabs });
  const tabs = state.tabs.map(({ descriptor }) => descriptor);
  return (
    <WindowChromeRegion corners="top-right">
      <View style={styles.dock} testID="workspace-explorer-sidebar">
        <WindowChromeSafeArea placement="inline">
          <TitlebarDragRegion />
          <ExplorerSidebarTabRail
            paneId={pane.id}
            serverId={serverId}
            workspaceId={workspaceId}
            tabs={tabs}
            activeTabId={state.activeTabId}
            isDragging={props.isDragging}
            tabDropPreviewIndex={tabDropPreview?.paneId === pane.id ? tabDropPreview.indicatorIndex : null}
            onNavigateTab={(tabId) => props.onSelectTab(pane.id, tabId)}
            onCloseTab={props.onCloseTab}
            onCreateNewTab={props.onCreateNewTab}
            onMoveTabToMain={props.onMoveTabToMain}
            trailingAccessory={props.headerAction}
          />
        </WindowChromeSafeArea>
      </View>
    </WindowChromeRegion>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  dock: { flex: 1, backgroundColor: colors.surfaceSidebar },
}));
