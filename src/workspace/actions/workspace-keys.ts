/*
 * Maps the ids of keyboard and command center actions to what they do in one workspace. Each
 * handled action first resolves the pane in use, and its handler gets that pane with its tabs and
 * active tab. The handlers then work through the tab opener, closer, splitter, tab actions, layout
 * store or panel store. View and layout are read when a key arrives and not when the map is built,
 * so one set of keys keeps up with a window that changes its size.
 */
import {
  isExplorerSidebarOpen,
  openExplorerSidebarView,
  toggleExplorerSidebar,
} from "@/panels/explorer-sidebar/explorer-sidebar";
import { getExplorerView, isExplorerViewOffered, type ExplorerView } from "@/panels/explorer-sidebar/explorer-views";
import {
  openWorkspacePullRequest,
  openWorkspaceTargetBeside,
  type PullRequestOpenLocation,
} from "@/panels/open-targets/open-workspace-target";
import type { ExplorerCheckout } from "@/panels/panel-state/explorer-tab";
import { selectIsAgentListOpen } from "@/panels/panel-state/panel-state";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { selectExplorerSidebarPaneId } from "@/session/workspace-layout/explorer-pane";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import type { KeyboardAction } from "@/ui/keyboard/keyboard-action-dispatcher";
import { findAdjacentPane, type AdjacentPaneDirection } from "../split/adjacent-pane";
import { resolveDrawnTree } from "../split/drawn-tree";
import type { WorkspaceTabActions } from "../tab-strip/workspace-tab-actions";
import type { TabCloser } from "./close-tabs";
import type { TabOpener } from "./open-tabs";
import type { PaneFocusRequests } from "./pane-focus-requests";
import { findPaneInUse, type PaneInUse } from "./pane-in-use";
import type { PaneSplitter } from "./split-panes";

/** "workspace.tab.open": shows one of the workspace's own views. */
export interface OpenWorkspaceViewAction extends KeyboardAction {
  /**
   * This names a view by its command and is not a tab's target: openView looks the latter up from
   * it.
   */
  target: ExplorerView["command"];
  /** In the explorer, beside the work, or in the pane in use. */
  placement: "supporting" | "side-pane" | "focused-pane";
}

interface Deps {
  workspaceKey: string;
  opener: TabOpener;
  closer: TabCloser;
  splitter: PaneSplitter;
  tabActions: WorkspaceTabActions;
  paneFocus: PaneFocusRequests;
  /** The workspace and the window as they are now. */
  getView: () => {
    isCompact: boolean;
    isGitCheckout: boolean;
    /** Null where the explorer cannot show it. */
    checkout: ExplorerCheckout | null;
    /**
     * Counts for a pull request that is opened with the placement "supporting"; the other
     * placements settle the place themselves.
     */
    pullRequestOpenLocation: PullRequestOpenLocation;
    hasSetup: boolean;
  };
}

/**
 * Gets the pane as it was resolved for this very action, so handlers need not look for it again.
 */
type Handler = (pane: PaneInUse, action: KeyboardAction) => void;

const layouts = () => getWorkspaceLayoutStore().getState();
/**
 * Two actions are made from each of these, such as "workspace.pane.focus.left" and
 * "workspace.pane.move-tab.left".
 */
const directions = ["left", "right", "up", "down"] as const satisfies readonly AdjacentPaneDirection[];

/**
 * Wraps an action that makes sense for agents alone: with a terminal, a file or no tab in front,
 * the key does nothing.
 */
const onAgent =
  (run: (agentId: string) => void): Handler =>
  ({ activeTab }) => {
    if (activeTab?.target.kind === "agent") run(activeTab.target.agentId);
  };
/**
 * The tabs passed on are those of the pane in use, so "left", "right" and "others" are counted
 * within that pane and not across the workspace.
 */
const onTabs =
  (run: WorkspaceTabActions["onCloseOtherTabs"]): Handler =>
  ({ activeTab, tabs }) => {
    if (activeTab) run(activeTab.tabId, tabs);
  };
/** What the keyboard and the command center can do in a workspace, by the ids of their actions. */
export function createWorkspaceKeys({ workspaceKey, opener, closer, splitter, tabActions, paneFocus, getView }: Deps) {
  const getScope = () => ({ workspaceKey, ...getView() });

  // A view that isn't offered for this checkout is skipped without a message.
  function showView(command: ExplorerView["command"]): void {
    const view = getExplorerView(command);
    if (isExplorerViewOffered(view, getView().isGitCheckout))
      openExplorerSidebarView({ ...getScope(), view: view.tab });
  }

  // Looks for the neighbour in the tree as it is drawn, with the explorer's pane and the current
  // split sizes taken into account, because "left" or "up" refers to what the person sees. Null
  // when no pane lies that way.
  function findNeighbour({ pane }: PaneInUse, direction: AdjacentPaneDirection): string | null {
    const state = layouts();
    const { root } = state.getWorkspaceLayout(workspaceKey);
    const explorerPaneId = selectExplorerSidebarPaneId(state, workspaceKey);
    const drawn = resolveDrawnTree(root, explorerPaneId, state.splitSizesByWorkspace[workspaceKey]);
    return findAdjacentPane(drawn, pane.id, direction);
  }

  // A pull request with the placement "supporting" goes where the person's setting says, while the
  // other views go to the explorer. The first two placements treat all views alike.
  function openView({ pane }: PaneInUse, { target: view, placement }: OpenWorkspaceViewAction): void {
    const { target } = getExplorerView(view);
    if (placement === "side-pane") openWorkspaceTargetBeside({ workspaceKey, target });
    else if (placement === "focused-pane") opener.openTarget(target, pane.id);
    else if (view !== "pull-request") showView(view);
    else openWorkspacePullRequest({ ...getScope(), destination: getView().pullRequestOpenLocation });
  }

  /** Opens both sidebars when neither is in sight, and else closes what is. */
  function toggleBothSidebars(): void {
    const { isCompact } = getView();
    const panels = getPanelStore().getState();
    // Focus mode hides the list in a wide window even if its own state still says open, so it must
    // count as closed. Otherwise the key would close something out of sight instead of opening
    // both.
    const isListHidden = !isCompact && panels.desktop.focusModeEnabled;
    const isListOpen = !isListHidden && selectIsAgentListOpen(panels, isCompact);
    const isExplorerOpen = isExplorerSidebarOpen(getScope());
    // In a wide window with the list open and the explorer closed this is false: the list gets
    // closed and the explorer, which already matches, is left alone. With both closed it is true,
    // and both get opened.
    const wantsOpen = !isListOpen && !isExplorerOpen;
    // In a compact window both share one place: to close a list that isn't there would close the explorer.
    if (isListOpen !== wantsOpen)
      (wantsOpen ? panels.openAgentListForLayout : panels.closeAgentListForLayout)(isCompact);
    if (isExplorerOpen !== wantsOpen) toggleExplorerSidebar(getScope());
  }

  const split =
    (position: "right" | "bottom"): Handler =>
    ({ pane }) =>
      splitter.splitEmpty({ targetPaneId: pane.id, position });

  // The order here is also the order of actionIds. Functions that are passed on directly, such as
  // opener.openSetup, are picked up once while the map is built and called detached from their
  // object; those inside an arrow function are looked up at each key.
  const handlers = new Map<string, Handler>([
    ["workspace.agent.new", () => opener.openDraft()],
    ["workspace.terminal.new", () => opener.launch({ kind: "terminal" }, { kind: "open" })],
    ["workspace.browser.new", () => opener.openBrowser()],
    ["workspace.tab.menu.open", ({ pane }) => opener.openNewTab(pane.id)],
    ["workspace.tab.close-current", ({ activeTab }) => activeTab && tabActions.onCloseTab(activeTab.tabId)],
    [
      "workspace.tab.navigate-index",
      ({ tabs }, { index = 0 }) => {
        // The index counts from 1. Without one, or with one past the last tab, there is no such
        // tab and nothing happens.
        const tab = tabs[index - 1];
        if (tab) tabActions.onNavigateTab(tab.tabId);
      },
    ],
    [
      "workspace.tab.navigate-relative",
      ({ tabs, activeTab }, { delta = 0 }) => {
        // With no active tab findIndex gives -1, and counting starts at the first tab instead.
        const start = Math.max(
          0,
          tabs.findIndex(({ tabId }) => tabId === activeTab?.tabId),
        );
        // Wraps round at both ends. With three tabs, delta 1 from the last gives 3 % 3 = 0, the
        // first; delta -1 from the first gives -1, which at() reads as the last. In an empty pane
        // the remainder is NaN, and at() finds nothing.
        const tab = tabs.at((start + delta) % tabs.length);
        if (tab) tabActions.onNavigateTab(tab.tabId);
      },
    ],

    ["workspace.tab.target.agent", ({ pane }) => opener.openDraft(pane.id)],
    ["workspace.tab.target.browser", ({ pane }) => opener.openBrowser({ paneId: pane.id })],
    ["workspace.tab.target.changes", () => showView("changes")],
    ["workspace.tab.target.files", () => showView("files")],
    ["workspace.tab.open", (pane, action) => openView(pane, action as OpenWorkspaceViewAction)],

    ["workspace.tab.rename-current", ({ activeTab }) => activeTab && tabActions.onRenameTab(activeTab)],
    ["workspace.tab.reload-current", onAgent(tabActions.onReloadAgent)],
    ["workspace.tab.copy-resume-command", onAgent(tabActions.onCopyResumeCommand)],
    [
      "workspace.tab.copy-id",
      ({ activeTab }) => {
        if (activeTab?.target.kind === "agent") tabActions.onCopyAgentId(activeTab.target.agentId);
        if (activeTab?.target.kind === "terminal") tabActions.onCopyTerminalId(activeTab.target.terminalId);
      },
    ],
    [
      "workspace.tab.copy-file-path",
      ({ activeTab }) => activeTab?.target.kind === "file" && tabActions.onCopyFilePath(activeTab.target.path),
    ],
    ["workspace.tab.close-left", onTabs(tabActions.onCloseTabsToLeft)],
    ["workspace.tab.close-right", onTabs(tabActions.onCloseTabsToRight)],
    ["workspace.tab.close-others", onTabs(tabActions.onCloseOtherTabs)],

    ["workspace.pane.split.right", split("right")],
    ["workspace.pane.split.down", split("bottom")],
    ["workspace.pane.close", ({ pane }) => void closer.closePane(pane.id)],
    ["workspace.focus.toggle", () => getPanelStore().getState().toggleFocusMode()],
    ...directions.flatMap((direction): [string, Handler][] => [
      [
        `workspace.pane.focus.${direction}`,
        (pane) => {
          const neighbour = findNeighbour(pane, direction);
          if (neighbour) layouts().focusPane(workspaceKey, neighbour);
        },
      ],
      [
        `workspace.pane.move-tab.${direction}`,
        (pane) => {
          // Moving a tab needs both a pane on that side and a tab to move, and no new pane is made
          // for it.
          const neighbour = findNeighbour(pane, direction);
          if (!neighbour || !pane.activeTab) return;
          // Must come before the move: the focus leaves the old pane as a result of it, and that
          // pane's request has to find the hold already in place.
          paneFocus.holdForAFrame();
          layouts().moveTabToPane(workspaceKey, pane.activeTab.tabId, neighbour);
        },
      ],
    ]),

    ["sidebar.toggle.right", () => toggleExplorerSidebar(getScope())],
    ["sidebar.toggle.both", toggleBothSidebars],
    ["workspace.setup.show", opener.openSetup],
  ]);

  return {
    actionIds: [...handlers.keys()],
    /** True also when there was nothing to do: no one else is to answer in the workspace's place. */
    handle: (action: KeyboardAction): boolean => {
      // Without a setup the action is declined, so that another handler may answer it.
      if (action.id === "workspace.setup.show" && !getView().hasSetup) return false;
      // The pane is looked up here, once for each action. An id that isn't in the map does nothing
      // and still counts as handled, so send just the actionIds here.
      handlers.get(action.id)?.(findPaneInUse(workspaceKey), action);
      return true;
    },
  };
}
