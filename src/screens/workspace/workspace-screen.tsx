import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { ScreenTitle } from "@/chrome/header/screen-title";
import { SidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { supportsDesktopPaneSplits } from "@/device/platform";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { buildWorkspacePaneContentModel } from "@/panels/panes/pane-content-model";
import { deriveWorkspacePaneState, type WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspacePanelHost } from "@/panels/panes/workspace-panel-host";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { useHasHydratedWorkspaces, useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllPanes, collectAllTabs, findPaneById } from "@/session/workspace-layout/layout";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { createWorkspaceFileTabTarget, type WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { SplitContainer } from "@/workspace/split/split-container";
import { WorkspaceDesktopTabsRow } from "@/workspace/tab-strip/workspace-desktop-tabs-row";
import { EmptyNotice } from "../first-light/empty-notice";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { useReconciledTabs } from "./use-reconciled-tabs";
import { useTabActions, useTabCloser } from "./use-tab-actions";

interface Props {
  serverId: string;
  workspaceId: string;
  isRouteFocused: boolean;
  recoveryRequested: boolean;
}

/** Tells the host's session which agents someone looks at, so that their conversations are followed live. */
function useVisibleAgents(serverId: string, workspaceKey: string, agentIds: readonly string[]): void {
  const timelines = useSessionStore(({ sessions }) => sessions.get(serverId)?.viewedTimelineSync);
  const ids = agentIds.join("\n");
  useEffect(() => {
    const visible = ids ? ids.split("\n") : [];
    // Shows what the device itself holds, before the host has said a word.
    for (const id of visible)
      getHostRuntimeStore()
        .prepareAgentTimeline(serverId, id)
        .catch(() => {});
    timelines?.replaceVisibleAgentIds(workspaceKey, visible);
    return () => timelines?.replaceVisibleAgentIds(workspaceKey, []);
  }, [timelines, serverId, workspaceKey, ids]);
}

function useFocusedAgent(serverId: string, agentId: string | null): void {
  useEffect(() => {
    if (agentId === null) return;
    const { setFocusedAgentId } = useSessionStore.getState();
    setFocusedAgentId(serverId, agentId);
    return () => setFocusedAgentId(serverId, null);
  }, [serverId, agentId]);
}

const doNothing = () => {};

/** A workspace: its panes, and in them its agents and whatever else was opened. */
export function WorkspaceScreen({ serverId, workspaceId, isRouteFocused }: Props) {
  const { t } = useTranslation();
  const place = { serverId, workspaceId };
  const workspaceKey = buildWorkspaceKey(place);
  useReconciledTabs(place, isRouteFocused);
  const layout = useWorkspaceLayoutStore((state) => state.getWorkspaceLayout(workspaceKey));
  const isCompact = useIsCompactFormFactor();
  const isSplit = supportsDesktopPaneSplits() && !isCompact;
  const focusModeEnabled = useStore(getPanelStore(), (state) => state.desktop.focusModeEnabled) && !isCompact;
  const store = getWorkspaceLayoutStore().getState();
  const { closer, closingTabIds } = useTabCloser(place);

  const visiblePanes = collectAllPanes(layout.root);
  const focusedPane = findPaneById(layout.root, layout.focusedPaneId) ?? visiblePanes[0]!;
  const shownPanes = isSplit && !focusModeEnabled ? visiblePanes : [focusedPane];
  const shownTargets = shownPanes.map(
    ({ tabs, focusedTabId }) => tabs.find(({ tabId }) => tabId === focusedTabId)?.target,
  );
  const agentIds = shownTargets.flatMap((target) => (target?.kind === "agent" ? target.agentId : []));
  useVisibleAgents(serverId, workspaceKey, isRouteFocused ? agentIds : []);
  const focusedTarget = focusedPane.tabs.find(({ tabId }) => tabId === focusedPane.focusedTabId)?.target;
  useFocusedAgent(serverId, isRouteFocused && focusedTarget?.kind === "agent" ? focusedTarget.agentId : null);

  const names = useWorkspaceFields(serverId, workspaceId, (workspace) => ({
    title: workspace.title ?? workspace.name,
    project: workspace.projectCustomName ?? workspace.projectDisplayName,
  }));
  // It may have been archived elsewhere since it was last open here.
  const isGone = useHasHydratedWorkspaces(serverId) && !names;

  const tabActions = useTabActions(place, closer);

  const buildPaneContentModel = ({ paneId, tab }: { paneId: string; tab: WorkspacePaneTabDescriptor }) => {
    const { tabId } = tab;
    const open = (target: WorkspaceTabTarget) =>
      store.openTab({
        workspaceKey,
        target,
        intent: "reveal",
        placement: { mode: "prefer", paneId },
        parentTabId: tabId,
      });
    return buildWorkspacePaneContentModel({
      ...place,
      tab,
      host: "main",
      fileNavigationRevision: 0,
      openTab: open,
      openPreferredTarget: open,
      closeCurrentTab: () => void closer.closeTab(tabId),
      retargetCurrentTab: (target) => store.replaceTab(workspaceKey, tabId, target),
      setCurrentTabState: (state) => store.setTabState(workspaceKey, tabId, state),
      openFileInWorkspace: ({ location }) => open(createWorkspaceFileTabTarget(location)),
      openImportSheet: doNothing,
    });
  };

  const renderHeader = () => (
    <ScreenHeader
      left={
        <>
          <SidebarMenuToggle />
          <Text style={styles.project} numberOfLines={1}>
            {names?.project}
          </Text>
          <ScreenTitle style={styles.title}>{names?.title}</ScreenTitle>
        </>
      }
    />
  );
  if (isGone) {
    return (
      <View style={styles.screen}>
        {renderHeader()}
        <View style={styles.empty}>
          <EmptyNotice title="This workspace is no longer there" />
          <HostAbsenceNotice serverId={serverId} hint={t("hostAbsence.workspaceWaits")} />
        </View>
      </View>
    );
  }
  const uiTabs = collectAllTabs(layout.root);
  if (isSplit) {
    return (
      <View style={styles.screen}>
        <SplitContainer
          {...place}
          layout={layout}
          workspaceKey={workspaceKey}
          uiTabs={uiTabs}
          isWorkspaceFocused={isRouteFocused}
          {...(!focusModeEnabled && { renderMainHeader: renderHeader })}
          closingTabIds={closingTabIds}
          tabActions={tabActions}
          buildPaneContentModel={buildPaneContentModel}
          onFocusPane={(paneId) => store.focusPane(workspaceKey, paneId)}
          onSplitPane={(split) => store.splitPane(workspaceKey, split)}
          onSplitPaneEmpty={(split) => store.splitPaneEmpty(workspaceKey, split)}
          onMoveTabToPane={(tabId, paneId) => store.moveTabToPane(workspaceKey, tabId, paneId)}
          onSelectTabInPane={(paneId, tabId) => store.selectTabInPane(workspaceKey, paneId, tabId)}
          onResizeSplit={(groupId, sizes) => store.resizeSplit(workspaceKey, groupId, sizes)}
          focusModeEnabled={focusModeEnabled}
          onExitFocusMode={() => getPanelStore().getState().toggleFocusMode()}
        />
      </View>
    );
  }
  const state = deriveWorkspacePaneState({ pane: focusedPane, tabs: uiTabs });
  const tabs = state.tabs.map(({ descriptor }) => descriptor);
  return (
    <View style={styles.screen}>
      {renderHeader()}
      <WorkspaceDesktopTabsRow
        {...place}
        paneId={focusedPane.id}
        isFocused={isRouteFocused}
        tabs={tabs}
        activeTabId={state.activeTabId}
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
        focusModeEnabled={false}
        onExitFocusMode={doNothing}
      />
      <WorkspacePanelHost
        {...place}
        paneId={focusedPane.id}
        tabs={tabs}
        activeTabId={state.activeTabId}
        isWorkspaceFocused={isRouteFocused}
        isPaneFocused
        buildPaneContentModel={buildPaneContentModel}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  empty: { flex: 1, alignSelf: "center", justifyContent: "center", width: "100%", maxWidth: 560, padding: spacing[4] },
  project: { color: colors.foregroundMuted, ...text.body },
  title: text.bodyStrong,
}));
