/*
 * Connects a tab strip to the code that closes, copies and lays out tabs. useTabCloser makes one
 * closer for the life of the component and exposes the set of tabs it is closing; useTabActions
 * takes that closer and builds the callbacks for the strip, which go on to the closer, the copy
 * actions or the layout store.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { useToast } from "@/ui/overlays/toast";
import { createTabCloser, type TabCloser } from "@/workspace/actions/close-tabs";
import { createCopyActions } from "@/workspace/actions/copy-actions";
import type { WorkspaceTabActions } from "@/workspace/tab-strip/workspace-tab-actions";

/**
 * Returns a getter rather than a client, so that the session is looked up at each use. A client
 * that was replaced in the meantime is picked up, and a host without a session gives null.
 */
const getClientOf = (serverId: string) => () => sessionStore.getState().sessions.get(serverId)?.client ?? null;
const doNothing = () => {};

/** Lives as long as the screen, so that no tab is closed twice. */
export function useTabCloser(place: WorkspacePlace): { closer: TabCloser; closingTabIds: ReadonlySet<string> } {
  const { t } = useTranslation();
  const toast = useToast();
  const [closingTabIds, onClosingChange] = useState<ReadonlySet<string>>(() => new Set());
  // Runs for the first render only: place, t and toast.error stay as they were then. A component
  // that changes its place without a new mount would go on closing tabs in the old one.
  const [closer] = useState(() => {
    const getClient = getClientOf(place.serverId);
    return createTabCloser({
      place,
      t,
      getClient,
      showError: toast.error,
      // Without a client the call is skipped and nothing is reported from here.
      killTerminal: (terminalId) => void getClient()?.killTerminal(terminalId),
      removeBrowser: doNothing,
      onClosingChange,
    });
  });
  return { closer, closingTabIds };
}

/** What the tabs of a workspace can do. */
export function useTabActions(place: WorkspacePlace, closer: TabCloser): WorkspaceTabActions {
  const { t } = useTranslation();
  const toast = useToast();
  const { serverId } = place;
  const workspaceKey = buildWorkspaceKey(place);
  // A snapshot of the store, used below only for its functions. Tabs and panes must not be read
  // from it, since they would be as old as this render.
  const layouts = getWorkspaceLayoutStore().getState();
  const copy = createCopyActions({ serverId, t, toast, getClient: getClientOf(serverId) });
  return {
    onNavigateTab: (tabId) => layouts.focusTab(workspaceKey, tabId),
    onCloseTab: (tabId) => void closer.closeTab(tabId),
    onCopyResumeCommand: (agentId) => void copy.copyResumeCommand(agentId),
    onCopyAgentId: (agentId) => void copy.copyAgentId(agentId),
    onCopyTerminalId: (terminalId) => void copy.copyTerminalId(terminalId),
    onCopyFilePath: (path) => void copy.copyFilePath(path),
    onReloadAgent: (agentId) => void copy.reloadAgent(agentId),
    onRenameTab: doNothing,
    onCloseTabsToLeft: (tabId, tabs) => void closer.closeAround(tabId, tabs, "left"),
    onCloseTabsToRight: (tabId, tabs) => void closer.closeAround(tabId, tabs, "right"),
    onCloseOtherTabs: (tabId, tabs) => void closer.closeAround(tabId, tabs, "others"),
    // With a paneId the tab prefers that pane. Without one the spread adds nothing, and placement
    // is left out of the request altogether.
    onCreateNewTab: ({ paneId }) =>
      layouts.openTab({
        workspaceKey,
        target: { kind: "new_tab" },
        intent: "new",
        ...(paneId && { placement: { mode: "prefer", paneId } }),
      }),
    onReorderTabsInPane: (paneId, tabIds) => layouts.reorderTabsInPane(workspaceKey, paneId, tabIds),
  };
}
