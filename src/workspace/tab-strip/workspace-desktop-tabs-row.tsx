/*
 * Lays out the bar of a pane: the button that leaves focus mode, the tabs, the button for a new
 * tab and the toolbar. The measured width and the number of tabs decide between two layouts, one
 * where the tabs share the room and one where they are at their narrowest and scroll. Hooks keep
 * the active tab in sight, look after the focus and answer the keyboard action for a new tab.
 * Tabs, closing ids and the state of a drag come in as props; only the width is state here.
 */
import { useRef, useState } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { RenderProfile } from "@/rich-text/render-profile";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { WORKSPACE_SECONDARY_HEADER_HEIGHT } from "@/ui/layout";
import { ScrollView } from "@/ui/scroll-view";
import { WorkspaceNewTabButton } from "./new-tab-button";
import { WorkspaceExitFocusModeButton, WorkspacePaneToolbarActions } from "./pane-toolbar";
import { useActiveTabInSight } from "./active-tab-in-sight";
import { resolveDropSide } from "./drop-mark";
import { HorizontalScrollBoundaryShades, useHorizontalScrollBoundary } from "./scroll-shades";
import { SortableTabs } from "./sortable-tabs";
import { buildWorkspaceKeyboardHandlerId } from "./tab-menu-entries";
import { useTabRowFocus } from "./tab-row-focus";
import type { WorkspaceTabActions } from "./workspace-tab-actions";
import { LEAST_TAB_WIDTH, ResolvedDesktopTabChip } from "./workspace-desktop-tab-chip";

export interface WorkspaceDesktopTabsRowProps extends WorkspacePlace {
  paneId: string;
  /** The person works in this pane. */
  isFocused: boolean;
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTabId: string | null;
  /**
   * Each chip is told only whether its own tab is among these.
   */
  closingTabIds: ReadonlySet<string>;
  actions: WorkspaceTabActions;
  /** The tab that is dragged, in whatever pane it stands. */
  activeDragTabId: string | null;
  /** Where the dragged tab would land among these. */
  tabDropPreviewIndex: number | null;
  showPaneSplitActions: boolean;
  showPaneMaximizeAction: boolean;
  paneMaximized: boolean;
  onTogglePaneMaximized: () => void;
  onSplitRight: () => void;
  onSplitDown: () => void;
  focusModeEnabled: boolean;
  onExitFocusMode: () => void;
}

/** The button for a new tab, and what is left free at the ends. */
const BESIDE_TABS = 36 + 2 * 4;

/** The tabs of a pane, and what can be done to it. When they do not fit any more, they scroll. */
export function WorkspaceDesktopTabsRow(props: WorkspaceDesktopTabsRowProps) {
  const { tabs, activeTabId, actions, paneId, serverId, workspaceId, isFocused, tabDropPreviewIndex } = props;
  const { focusModeEnabled } = props;
  // Zero until the first layout. Until then isScrolling is false, so the tabs are first drawn as
  // if they fitted.
  const [width, setWidth] = useState(0);
  // Spans the whole bar, as the focus hook searches it for tabs; scrolled below covers just the
  // part that moves.
  const bar = useRef<HostInstance>(null);
  const scrolled = useRef<HostInstance>(null);
  useActiveTabInSight(scrolled, activeTabId);
  const { shades, handlers } = useHorizontalScrollBoundary();
  // A drag that began in another pane counts too, so the arrow keys leave the focus alone here as
  // well.
  const isDragging = props.activeDragTabId !== null;
  // The same key and kind make up the React key of a chip, so a name changes just when a chip is
  // mounted anew. Focus mode is among them because its exit button comes and goes with it and may
  // have had the focus. The hook compares the joined names, so a new array on each render does no
  // harm.
  const controls = [...tabs.map(({ key, kind }) => `${key}:${kind}`), String(focusModeEnabled)];
  useTabRowFocus(bar, { isFocused, controls, activeTabId, isDragging });
  // Each pane registers under an id of its own, and only the one in use is enabled; so the new tab
  // opens where the person works.
  useKeyboardActionHandler({
    handlerId: buildWorkspaceKeyboardHandlerId({ name: "workspace-new-tab", serverId, workspaceId, paneId }),
    actions: ["workspace.tab.menu.open"],
    enabled: isFocused,
    priority: 200,
    handle() {
      actions.onCreateNewTab({ paneId });
      return true;
    },
  });
  // The tabs need 100 each and 44 beside them. In a room 800 wide, 7 tabs need 744 and fit, while
  // 8 need 844 and scroll; an exact fit does not scroll. The width is that of the outer room,
  // which both layouts leave as it is, so a switch cannot undo itself.
  const isScrolling = width > 0 && tabs.length * LEAST_TAB_WIDTH + BESIDE_TABS > width;
  // Stands right behind the last tab while all fit. When they scroll it moves out of the scroll
  // view, so that it stays in reach.
  const newTab = <WorkspaceNewTabButton serverId={serverId} paneId={paneId} />;
  return (
    <RenderProfile id="WorkspaceDesktopTabsRow">
      <View ref={bar} style={styles.bar} testID="workspace-tabs-row">
        <WorkspaceExitFocusModeButton visible={focusModeEnabled} onPress={props.onExitFocusMode} />
        <View style={styles.room} onLayout={({ nativeEvent }) => setWidth(Math.round(nativeEvent.layout.width))}>
          <View ref={scrolled} style={styles.tabs}>
            <ScrollView
              {...handlers}
              horizontal
              scrollEnabled={isScrolling}
              showsHorizontalScrollIndicator={false}
              testID="workspace-tabs-scroll"
              contentContainerStyle={[styles.row, !isScrolling && styles.fitting]}
            >
              <View role="tablist" style={styles.list}>
                <SortableTabs tabIds={tabs.map(({ tabId }) => tabId)}>
                  {tabs.map((tab, index) => (
                    <ResolvedDesktopTabChip
                      key={`${tab.key}:${tab.kind}`}
                      serverId={serverId}
                      workspaceId={workspaceId}
                      paneId={paneId}
                      tab={tab}
                      tabs={tabs}
                      isActive={tab.tabId === activeTabId}
                      isFocused={isFocused}
                      isNarrow={isScrolling}
                      isClosing={props.closingTabIds.has(tab.tabId)}
                      actions={actions}
                      dropSide={resolveDropSide({ index, count: tabs.length, previewIndex: tabDropPreviewIndex })}
                    />
                  ))}
                </SortableTabs>
              </View>
              {!isScrolling && newTab}
            </ScrollView>
            {isScrolling && (
              <HorizontalScrollBoundaryShades
                shades={shades}
                backdrop="surface0"
                testIDPrefix="workspace-tabs-scroll-shade"
              />
            )}
          </View>
          {isScrolling && newTab}
        </View>
        <WorkspacePaneToolbarActions
          showSplitActions={props.showPaneSplitActions}
          showMaximizeAction={props.showPaneMaximizeAction}
          paneMaximized={props.paneMaximized}
          onSplitRight={props.onSplitRight}
          onSplitDown={props.onSplitDown}
          onTogglePaneMaximized={props.onTogglePaneMaximized}
        />
      </View>
    </RenderProfile>
  );
}

/**
 * The row is 1 lower than the bar, which leaves room for the border. Its padding of 4 at each end
 * is the 2 * 4 in BESIDE_TABS, so the two must change together. The full width in fitting gives
 * the slots a limit to shrink against.
 */
const styles = StyleSheet.create(({ colors }) => ({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    height: WORKSPACE_SECONDARY_HEADER_HEIGHT,
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  room: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center" },
  tabs: { flex: 1, minWidth: 0 },
  row: { alignItems: "center", height: WORKSPACE_SECONDARY_HEADER_HEIGHT - 1, paddingHorizontal: 4 },
  fitting: { width: "100%" },
  list: { flexShrink: 1, minWidth: 0, flexDirection: "row", alignItems: "center" },
}));
