/*
 * Draws the frame of one pane: a window drag region and the row of tabs, fed with the tabs and the
 * active tab derived from the pane. Splitting, maximizing and leaving focus mode are passed up
 * through callbacks, and what is decided here is which of these actions the row offers. No panel
 * is rendered inside the frame.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { deriveWorkspacePaneState } from "@/panels/panes/pane-state";
import { useKeptPaneTabs } from "@/panels/panes/use-kept-pane-tabs";
import { RenderProfile } from "@/rich-text/render-profile";
import type { WorkspacePane } from "@/session/workspace-layout/layout";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { WorkspaceDesktopTabsRow } from "../tab-strip/workspace-desktop-tabs-row";
import type { SplitContainerProps } from "./split-container-props";

interface Props extends Pick<
  SplitContainerProps,
  | "serverId"
  | "workspaceId"
  | "uiTabs"
  | "isWorkspaceFocused"
  | "closingTabIds"
  | "tabActions"
  | "onSplitPaneEmpty"
  | "focusModeEnabled"
  | "onExitFocusMode"
> {
  pane: WorkspacePane;
  /**
   * Holds within the workspace only: the row counts as focused when the workspace is focused too.
   */
  isPaneFocused: boolean;
  /**
   * A pane without neighbours gets no maximize action, and in focus mode neither that nor the
   * split actions are shown.
   */
  hasNeighbours: boolean;
  isMaximized: boolean;
  onToggleMaximized: (paneId: string) => void;
  draggedTabId: string | null;
  tabDropPreviewIndex: number | null;
}

/** One pane: its row of tabs, and below that the place over which their panels lie. */
export function SplitPaneView({ pane, uiTabs, isPaneFocused, ...props }: Props) {
  const { serverId, workspaceId, isWorkspaceFocused, focusModeEnabled } = props;
  const state = deriveWorkspacePaneState({ pane, tabs: uiTabs });
  const tabs = useKeptPaneTabs(state.tabs.map(({ descriptor }) => descriptor));
  // Both split actions go through here, so the target is this pane in either case; splitting down
  // is reported as "bottom".
  const split = (position: "right" | "bottom") => props.onSplitPaneEmpty({ targetPaneId: pane.id, position });
  return (
    <RenderProfile id={`SplitPaneView:${pane.id}`}>
      <View style={styles.pane} testID={`workspace-pane-${pane.id}`}>
        <WindowChromeSafeArea placement="inline">
          <TitlebarDragRegion />
          <WorkspaceDesktopTabsRow
            paneId={pane.id}
            serverId={serverId}
            workspaceId={workspaceId}
            isFocused={isPaneFocused && isWorkspaceFocused}
            tabs={tabs}
            activeTabId={state.activeTabId}
            closingTabIds={props.closingTabIds}
            actions={props.tabActions}
            activeDragTabId={props.draggedTabId}
            tabDropPreviewIndex={props.tabDropPreviewIndex}
            showPaneSplitActions={!focusModeEnabled}
            showPaneMaximizeAction={props.hasNeighbours && !focusModeEnabled}
            paneMaximized={props.isMaximized}
            onTogglePaneMaximized={() => props.onToggleMaximized(pane.id)}
            onSplitRight={() => split("right")}
            onSplitDown={() => split("bottom")}
            focusModeEnabled={focusModeEnabled}
            onExitFocusMode={props.onExitFocusMode}
          />
        </WindowChromeSafeArea>
      </View>
    </RenderProfile>
  );
}

/**
 * The pane fills the room its parent gives it, and whatever is larger is cut off at its edge
 * instead of being drawn over a neighbour.
 */
const styles = StyleSheet.create({ pane: { flex: 1, overflow: "hidden" } });
