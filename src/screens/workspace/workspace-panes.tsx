/*
 * Renders the tabs of a workspace in one of three ways: a split container, a single pane under a
 * desktop tab row, or a single pane under the compact switcher. Both kinds of pane content go
 * through one function, which binds the shared actions to a given tab and pane. Layout changes go
 * to the layout store and focus requests to paneFocus, and the results come back through the
 * layout, tabs and paneInUse props.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { supportsDesktopPaneSplits } from "@/device/platform";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { buildWorkspacePaneContentModel } from "@/panels/panes/pane-content-model";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspacePanelHost } from "@/panels/panes/workspace-panel-host";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { selectExplorerSidebarPaneId } from "@/session/workspace-layout/explorer-pane";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import type { WorkspaceLayout } from "@/session/workspace-layout/layout";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import type { PaneInUse } from "@/workspace/actions/pane-in-use";
import { SplitContainer } from "@/workspace/split/split-container";
import { WorkspaceDesktopTabsRow } from "@/workspace/tab-strip/workspace-desktop-tabs-row";
import { MobileWorkspaceTabSwitcher } from "@/workspace/tab-switcher/mobile-tab-switcher";
import type { WorkspaceActions } from "./use-workspace-actions";

/**
 * The layout, tabs and paneInUse describe the same workspace and should come from the same state:
 * the split form draws from the first two, the single pane from the third.
 */
interface Props {
  place: WorkspacePlace;
  isRouteFocused: boolean;
  isCompact: boolean;
  focusModeEnabled: boolean;
  layout: WorkspaceLayout;
  tabs: readonly WorkspaceTab[];
  paneInUse: PaneInUse;
  /** Null in focus mode. */
  header: ReactNode;
  explorerToggle: ReactNode;
  actions: WorkspaceActions;
  isMissingDirectory: boolean;
  /** Null while the workspace has no directory. */
  openImportSheet: (() => void) | null;
}

/**
 * Fills the split and maximize callbacks that the tab row asks for. In the single pane those
 * buttons are switched off.
 */
const doNothing = () => {};
const exitFocusMode = () => getPanelStore().getState().exitFocusMode();

/** The tabs of a workspace: in panes side by side, or one at a time where there is no room for more. */
export function WorkspacePanes(props: Props) {
  const { place, isRouteFocused, isCompact, focusModeEnabled, layout, paneInUse, header, actions } = props;
  const { opener, closer, splitter, tabActions, paneFocus, closingTabIds, fileRevisions } = actions;
  const workspaceKey = buildWorkspaceKey(place);
  const explorerPaneId = useWorkspaceLayoutStore((state) => selectExplorerSidebarPaneId(state, workspaceKey));
  // Read without subscribing, for its functions only. What is drawn comes from the props and from
  // the subscription above.
  const store = getWorkspaceLayoutStore().getState();
  // Splits need both a platform that supports them and a wide window. A platform without them in a
  // wide window gets the desktop tab row over one pane; a compact window gets the switcher on
  // either platform.
  const isSplit = supportsDesktopPaneSplits() && !isCompact;

  // Makes the content model for one tab. The callbacks in it hold this tabId, so closing,
  // retargeting or storing state from within a panel acts on its own tab, even when another has
  // come to the front since.
  const buildPaneContentModel = ({ paneId, tab }: { paneId: string; tab: WorkspacePaneTabDescriptor }) => {
    const { tabId } = tab;
    // Only the split form can have an explorer pane. In a single pane each tab counts as main,
    // even one that the layout keeps in the explorer's pane.
    const isInExplorer = isSplit && paneId === explorerPaneId;
    // The pane is passed on only where panes are drawn side by side. openTargetToSide is taken out
    // of the rest here, so that the spread below does not hand it to every tab; it is put back for
    // tabs in the explorer alone.
    const { openTargetToSide, ...open } = opener.forTab(tabId, isSplit ? paneId : undefined);
    return buildWorkspacePaneContentModel({
      ...place,
      tab,
      host: isInExplorer ? "explorer" : "main",
      fileNavigationRevision: fileRevisions.get(tabId) ?? 0,
      ...open,
      ...(isInExplorer && { openTargetToSide }),
      ...(props.openImportSheet && { openImportSheet: props.openImportSheet }),
      // Uses the same closer as the tab strip, so a tab that closes itself shows up in
      // closingTabIds too.
      closeCurrentTab: () => void closer.closeTab(tabId),
      retargetCurrentTab: (target) => store.replaceTab(workspaceKey, tabId, target),
      setCurrentTabState: (state) => store.setTabState(workspaceKey, tabId, state),
    });
  };

  // The split form gets the whole layout and draws each pane itself, with the header and the
  // explorer toggle passed as render functions. The early return means that the code below deals
  // with one pane only.
  if (isSplit) {
    return (
      <SplitContainer
        {...place}
        layout={layout}
        workspaceKey={workspaceKey}
        uiTabs={props.tabs}
        isWorkspaceFocused={isRouteFocused}
        renderMainHeader={() => header}
        renderExplorerSidebarHeaderAction={() => props.explorerToggle}
        closingTabIds={closingTabIds}
        tabActions={tabActions}
        buildPaneContentModel={buildPaneContentModel}
        onFocusPane={paneFocus.request}
        onSplitPane={splitter.splitWithTab}
        onSplitPaneEmpty={splitter.splitEmpty}
        onMoveTabToPane={(tabId, paneId) => store.moveTabToPane(workspaceKey, tabId, paneId)}
        onSelectTabInPane={(paneId, tabId) => store.selectTabInPane(workspaceKey, paneId, tabId)}
        onResizeSplit={(groupId, sizes) => store.resizeSplit(workspaceKey, groupId, sizes)}
        focusModeEnabled={focusModeEnabled}
        onExitFocusMode={exitFocusMode}
      />
    );
  }

  // Here only the pane in use is drawn, with its own tabs; those of other panes are not in this
  // list. Without an active tab, null goes to the row and the panel host.
  const { pane, tabs, activeTab } = paneInUse;
  const activeTabId = activeTab?.tabId ?? null;
  // Working in the pane gives it the focus, if that was taken away for a while or another tab went by itself.
  const focusPane = () => paneFocus.request(pane.id);
  // The panel area asks for focus on touch as well as on pointer down, so one press can lead to
  // two requests for the same pane. The panel host takes its pane as focused whenever the layout
  // has a focused pane at all, since no other is on screen to compete for it.
  return (
    <>
      {header}
      {isCompact ? (
        <MobileWorkspaceTabSwitcher {...place} tabs={tabs} activeTab={activeTab} actions={tabActions} />
      ) : (
        <WorkspaceDesktopTabsRow
          {...place}
          paneId={pane.id}
          isFocused={isRouteFocused}
          tabs={tabs}
          activeTabId={activeTabId}
          closingTabIds={closingTabIds}
          actions={tabActions}
          activeDragTabId={null}
          tabDropPreviewIndex={null}
          showPaneSplitActions={false}
          showPaneMaximizeAction={false}
          paneMaximized={false}
          onTogglePaneMaximized={doNothing}
          onSplitRight={doNothing}
          onSplitDown={doNothing}
          focusModeEnabled={focusModeEnabled}
          onExitFocusMode={exitFocusMode}
        />
      )}
      <View style={styles.panel} onTouchStart={focusPane} onPointerDown={focusPane}>
        {props.isMissingDirectory ? (
          <View style={styles.empty}>
            <Text style={styles.emptyText}>
              Workspace directory is missing. Reload workspace data before opening tabs.
            </Text>
          </View>
        ) : (
          <WorkspacePanelHost
            {...place}
            paneId={pane.id}
            tabs={tabs}
            activeTabId={activeTabId}
            isWorkspaceFocused={isRouteFocused}
            isPaneFocused={layout.focusedPaneId !== null}
            onFocusPane={paneFocus.request}
            buildPaneContentModel={buildPaneContentModel}
          />
        )}
      </View>
    </>
  );
}

/**
 * minHeight 0 matters on the web, where a flex item does not shrink below the height of its
 * content by default: a long conversation would stretch the panel beyond the window instead of
 * scrolling inside it.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: { flex: 1, minHeight: 0 },
  empty: { flex: 1, alignItems: "center", justifyContent: "center", padding: spacing[4] },
  emptyText: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
