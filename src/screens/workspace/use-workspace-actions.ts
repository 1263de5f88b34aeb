/*
 * Builds the closer, opener, splitter, copy actions, tab callbacks, focus requests and keyboard
 * actions of a workspace once, and returns them with two pieces of state that do change: the tabs
 * being closed and the count of file openings by tab. What varies from render to render, such as
 * the view and the terminals, reaches these long-lived objects through stable event wrappers. The
 * parts are made in order of need, since the keyboard actions are put together from nearly all the
 * others.
 */
import { useState } from "react";
import type { PullRequestOpenLocation } from "@/panels/open-targets/open-workspace-target";
import type { ExplorerCheckout } from "@/panels/panel-state/explorer-tab";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { i18n } from "@/i18n/i18n";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { useToast } from "@/ui/overlays/toast";
import type { OpenInSidePanePreferences } from "@/ui/settings/client-settings";
import { useStableEvent } from "@/ui/use-stable-event";
import { createTabCloser } from "@/workspace/actions/close-tabs";
import { createCopyActions } from "@/workspace/actions/copy-actions";
import { createTabOpener } from "@/workspace/actions/open-tabs";
import { createPaneFocusRequests } from "@/workspace/actions/pane-focus-requests";
import { findPaneInUse } from "@/workspace/actions/pane-in-use";
import { createPaneSplitter } from "@/workspace/actions/split-panes";
import { createWorkspaceKeys } from "@/workspace/actions/workspace-keys";
import { getWorkspaceBrowsers } from "@/workspace/browser/workspace-browsers";
import type { WorkspaceTabActions } from "@/workspace/tab-strip/workspace-tab-actions";
import type { WorkspaceTerminalCreateInput } from "@/workspace/terminals/terminal-creation";
import type { WorkspaceTerminals } from "@/workspace/terminals/use-workspace-terminals";

/** The workspace, the window and the person's preferences as they are now. */
export interface WorkspaceView {
  isCompact: boolean;
  isGitCheckout: boolean;
  /** Null where the explorer cannot show it. */
  checkout: ExplorerCheckout | null;
  preferences: OpenInSidePanePreferences;
  pullRequestOpenLocation: PullRequestOpenLocation;
  hasSetup: boolean;
}

interface Input {
  place: WorkspacePlace;
  view: WorkspaceView;
  terminals: WorkspaceTerminals;
  onRenameTab: (tab: WorkspacePaneTabDescriptor) => void;
}

/** All that can be done in a workspace. The actions stay the same for as long as the screen is there. */
export function useWorkspaceActions({ place, view, terminals, onRenameTab }: Input) {
  const toast = useToast();
  const dispatcher = useKeyboardActionDispatcher();
  const [closingTabIds, onClosingChange] = useState<ReadonlySet<string>>(() => new Set());
  /** By tab: how often a file was opened in it. */
  const [fileRevisions, setFileRevisions] = useState<ReadonlyMap<string, number>>(() => new Map());
  // The objects below are built during the first render and would hold on to its view, terminals
  // and onRenameTab. They are given these wrappers instead, and getView is a function for the same
  // reason: its users ask at the moment they act.
  const getView = useStableEvent(() => view);
  const createTerminal = useStableEvent((wanted: WorkspaceTerminalCreateInput) => terminals.createTerminal(wanted));
  const killTerminal = useStableEvent((terminalId: string) => void terminals.killTerminal(terminalId));
  const forgetTerminals = useStableEvent(terminals.forgetTerminals);
  const refetchTerminals = useStableEvent(terminals.invalidateTerminals);
  const rename = useStableEvent(onRenameTab);

  // The initializer runs once per mount, so serverId and workspaceKey are fixed here. Showing
  // another workspace takes a new mount, for instance by a key; a changed place alone would leave
  // the actions on the old workspace.
  const [actions] = useState(() => {
    const { serverId } = place;
    const workspaceKey = buildWorkspaceKey(place);
    // Kept for the life of the screen and used only for its functions; the layout data in this
    // snapshot grows old.
    const layouts = getWorkspaceLayoutStore().getState();
    const { t } = i18n;
    const browsers = getWorkspaceBrowsers();
    // Gives its set of closing tabs to onClosingChange, which is a state setter: this is how
    // closingTabIds gets out of an object that itself never changes.
    const closer = createTabCloser({
      place,
      t,
      showError: toast.error,
      killTerminal,
      forgetTerminals,
      refetchTerminals,
      onClosingChange,
    });
    const opener = createTabOpener({
      place,
      getForm: getView,
      createTerminal,
      browsers,
      // The count starts from 0 for an unknown tab, so a first opening stores 1 and a second 2,
      // also when the same file is opened again. The updater form counts two openings before one
      // render as two, and the copied Map gives React a new reference to notice.
      onFileOpened: (tabId) =>
        setFileRevisions((revisions) => new Map(revisions).set(tabId, (revisions.get(tabId) ?? 0) + 1)),
    });
    const copy = createCopyActions({ serverId, t, toast });
    const tabActions: WorkspaceTabActions = {
      onNavigateTab(tabId) {
        // Has to be asked before focusTab. Afterwards the tab would be in front in either case,
        // and every switch would look like a press on the tab already shown. The compact layout is
        // left out below, so there a press does not move the focus to the message input.
        const isInFront = findPaneInUse(workspaceKey).activeTab?.tabId === tabId;
        layouts.focusTab(workspaceKey, tabId);
        // A tab takes the keyboard when it comes to the front. This one is there, and the person wants to go on in it.
        if (isInFront && !getView().isCompact)
          dispatcher.dispatch({ id: "message-input.focus", scope: "message-input" });
      },
      onCloseTab: (tabId) => void closer.closeTab(tabId),
      onCopyResumeCommand: (agentId) => void copy.copyResumeCommand(agentId),
      onCopyAgentId: (agentId) => void copy.copyAgentId(agentId),
      onCopyTerminalId: (terminalId) => void copy.copyTerminalId(terminalId),
      onCopyFilePath: (path) => void copy.copyFilePath(path),
      onReloadAgent: (agentId) => void copy.reloadAgent(agentId),
      onRenameTab: rename,
      // The caller passes the tabs among which left, right and others are meant; the closer gets
      // that list as it is, together with the tab to count from.
      onCloseTabsToLeft: (tabId, tabs) => void closer.closeAround(tabId, tabs, "left"),
      onCloseTabsToRight: (tabId, tabs) => void closer.closeAround(tabId, tabs, "right"),
      onCloseOtherTabs: (tabId, tabs) => void closer.closeAround(tabId, tabs, "others"),
      onCreateNewTab: ({ paneId }) => opener.openNewTab(paneId),
      onReorderTabsInPane: (paneId, tabIds) => layouts.reorderTabsInPane(workspaceKey, paneId, tabIds),
    };
    // Made once like the rest, so the panes and the keyboard actions send their focus requests
    // through the same object.
    const paneFocus = createPaneFocusRequests(workspaceKey);
    const splitter = createPaneSplitter({ workspaceKey, t, showError: toast.error });
    // Comes last because it takes the opener, closer, splitter, tab callbacks and focus requests
    // made above. Sharing them means that a tab closed by a key goes through the same closer as
    // one closed with the pointer.
    const keys = createWorkspaceKeys({ workspaceKey, opener, closer, splitter, tabActions, paneFocus, getView });
    return { closer, splitter, opener, copy, tabActions, paneFocus, keys };
  });
  // The outer object is new at each render, while the members from actions keep their identity.
  // Dependencies should name the members, not the whole.
  return { ...actions, closingTabIds, fileRevisions };
}
/**
 * Taken from the return value, so a member added above is known to the components that receive the
 * actions.
 */
export type WorkspaceActions = ReturnType<typeof useWorkspaceActions>;
