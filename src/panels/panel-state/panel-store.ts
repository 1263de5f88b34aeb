/*
 * Holds the state of the panels around the screens and the actions that change it. Actions go
 * through one inner set, which merges a patch into the state; the rules for tabs, widths and the
 * compact panel come from the helper modules. The compact panel and the desktop list are separate
 * states, and the ForLayout actions pick between them by isCompact. Once built, the store is
 * handed to keepStore, with selectKept choosing what is kept and migratePanelState reading it
 * back.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";
import { isWeb } from "@/device/platform";
import { replaceFields } from "@/session/session-access";
import {
  buildExplorerCheckoutKey,
  coerceExplorerTabForCheckout,
  resolveExplorerTabForCheckout,
  type ExplorerCheckout,
  type ExplorerTab,
} from "./explorer-tab";
import {
  buildOpenFileExplorerPatch,
  buildToggleFileExplorerPatch,
  clampSidebarWidth,
  clampTreeRailWidth,
  DEFAULT_SIDEBAR_WIDTH,
  DEFAULT_TREE_RAIL_WIDTH,
  setMobilePanelTarget,
  type KeptPanelState,
  type MobilePanelTarget,
  type PanelState,
} from "./panel-state";
import { migratePanelState, PANEL_STATE_VERSION } from "./stored-panel-state";

type Paths = readonly string[];
/**
 * A function is given the state as it is at the moment of writing, for patches that depend on it.
 */
type Change<State> = Partial<State> | ((state: State) => Partial<State>);

/** An action that finds everything as it should be changes nothing, and no listener is called. */
export interface PanelStore extends PanelState {
  toggleFocusMode: () => void;
  exitFocusMode: () => void;
  showMobileAgent: () => void;
  showMobileAgentList: () => void;
  toggleMobileAgentList: () => void;
  openDesktopAgentList: () => void;
  closeDesktopAgentList: () => void;
  toggleDesktopAgentList: () => void;
  openAgentListForLayout: (isCompact: boolean) => void;
  closeAgentListForLayout: (isCompact: boolean) => void;
  toggleAgentListForLayout: (isCompact: boolean) => void;
  openCompactFileExplorer: (checkout: ExplorerCheckout) => void;
  toggleCompactFileExplorer: (checkout: ExplorerCheckout) => void;
  setExplorerTab: (tab: ExplorerTab) => void;
  /** Also remembers the tab for that checkout. */
  setExplorerTabForCheckout: (choice: ExplorerCheckout & { tab: ExplorerTab }) => void;
  activateExplorerTabForCheckout: (checkout: ExplorerCheckout) => void;
  /** A function is given the paths so far: the root alone, ".", where nothing was opened yet. */
  setExpandedPathsForWorkspace: (workspaceKey: string, paths: Paths | ((before: Paths) => Paths)) => void;
  setDiffCollapsedFoldersForWorkspace: (workspaceKey: string, paths: Paths) => void;
  setCollapsedFilePathsForWorkspace: (workspaceKey: string, paths: Paths) => void;
  setSidebarWidth: (width: number) => void;
  setExplorerSortOption: (option: PanelState["explorerSortOption"]) => void;
  toggleExplorerShowHiddenFiles: () => void;
  setTreeRailWidth: (width: number) => void;
  toggleFileTreeVisible: () => void;
}

/**
 * Also what stays in force for each field that a kept record does not supply. The desktop list
 * starts open on the web only.
 */
const initialState: PanelState = {
  mobilePanel: { target: "agent", revision: 0 },
  desktop: { agentListOpen: isWeb, focusModeEnabled: false },
  explorerTab: "changes",
  explorerTabByCheckout: {},
  expandedPathsByWorkspace: {},
  diffCollapsedFoldersByWorkspace: {},
  collapsedFilePathsByWorkspace: {},
  sidebarWidth: DEFAULT_SIDEBAR_WIDTH,
  explorerSortOption: "name",
  explorerShowHiddenFiles: true,
  treeRailWidth: DEFAULT_TREE_RAIL_WIDTH,
  fileTreeVisible: true,
};

/** What of the frame around the screens is open, how wide it is, and what it shows. */
export function createPanelStore(storage: KeyValueStore): StoreApi<PanelStore> {
  const store = createStore<PanelStore>()((write, get) => {
    function set(change: Change<PanelState>): void {
      // The true makes zustand take the result as the entire state instead of merging it, so it
      // has to carry the actions too. Zustand calls no listener when it gets the very same object
      // back.
      write((state) => replaceFields<PanelStore>(state, typeof change === "function" ? change(state) : change), true);
    }
    // A panel that is shown already keeps its selection object, so the revision counts real
    // changes only.
    function showMobile(target: MobilePanelTarget): void {
      set(({ mobilePanel }) => ({ mobilePanel: setMobilePanelTarget(mobilePanel, target) }));
    }
    // Merges into the nested object, so that changing one flag keeps the other. A bare patch of
    // desktop would lose it.
    function setDesktop(change: Partial<PanelState["desktop"]>): void {
      set(({ desktop }) => ({ desktop: replaceFields(desktop, change) }));
    }
    return {
      ...initialState,
      toggleFocusMode: () => setDesktop({ focusModeEnabled: !get().desktop.focusModeEnabled }),
      exitFocusMode: () => setDesktop({ focusModeEnabled: false }),

      showMobileAgent: () => showMobile("agent"),
      showMobileAgentList: () => showMobile("agent-list"),
      // From the file explorer this leads to the list, not to the agent; only a second call goes
      // to the agent.
      toggleMobileAgentList: () => showMobile(get().mobilePanel.target === "agent-list" ? "agent" : "agent-list"),
      openDesktopAgentList: () => setDesktop({ agentListOpen: true }),
      closeDesktopAgentList: () => setDesktop({ agentListOpen: false }),
      toggleDesktopAgentList: () => setDesktop({ agentListOpen: !get().desktop.agentListOpen }),
      // Only the state of the given layout changes: opening the list on a compact screen leaves
      // desktop.agentListOpen as it was.
      openAgentListForLayout: (isCompact) => (isCompact ? get().showMobileAgentList() : get().openDesktopAgentList()),
      closeAgentListForLayout: (isCompact) => (isCompact ? get().showMobileAgent() : get().closeDesktopAgentList()),
      toggleAgentListForLayout: (isCompact) =>
        isCompact ? get().toggleMobileAgentList() : get().toggleDesktopAgentList(),

      // Panel and tab change in one write, so no listener sees the explorer open on the tab of
      // another checkout.
      openCompactFileExplorer: (checkout) => set((state) => buildOpenFileExplorerPatch(state, checkout)),
      // Closing goes back to the agent and leaves explorerTab alone; the checkout matters only for
      // opening.
      toggleCompactFileExplorer: (checkout) => set((state) => buildToggleFileExplorerPatch(state, checkout)),
      // Takes the tab as given: it is neither checked against git nor remembered for a checkout.
      setExplorerTab: (explorerTab) => set({ explorerTab }),
      setExplorerTabForCheckout: ({ serverId, cwd, isGit, tab }) =>
        set(({ explorerTabByCheckout }) => {
          const explorerTab = coerceExplorerTabForCheckout(tab, isGit);
          const key = buildExplorerCheckoutKey(serverId, cwd);
          // A blank server or directory has no key, so the tab is shown but not remembered. When
          // the same tab is remembered already, the record keeps its identity.
          if (key === null || explorerTabByCheckout[key] === explorerTab) return { explorerTab };
          // The coerced tab is stored, not the one asked for: "changes" without git is kept as
          // "files".
          return { explorerTab, explorerTabByCheckout: { ...explorerTabByCheckout, [key]: explorerTab } };
        }),
      // Only reads the remembered tabs. A checkout without one gets "changes", or "files" where
      // there is no git.
      activateExplorerTabForCheckout: (checkout) =>
        set(({ explorerTabByCheckout }) => ({
          explorerTab: resolveExplorerTabForCheckout({ ...checkout, explorerTabByCheckout }),
        })),

      // Only a workspace with no entry starts from the root: adding "src" there gives ".", "src".
      // An empty list is an entry, so a tree that was closed entirely stays so.
      setExpandedPathsForWorkspace: (key, paths) =>
        set(({ expandedPathsByWorkspace: before }) => ({
          expandedPathsByWorkspace: {
            ...before,
            [key]: typeof paths === "function" ? paths(before[key] ?? ["."]) : paths,
          },
        })),
      setDiffCollapsedFoldersForWorkspace: (key, paths) =>
        set(({ diffCollapsedFoldersByWorkspace: before }) => ({
          diffCollapsedFoldersByWorkspace: { ...before, [key]: paths },
        })),
      setCollapsedFilePathsForWorkspace: (key, paths) =>
        set(({ collapsedFilePathsByWorkspace: before }) => ({
          collapsedFilePathsByWorkspace: { ...before, [key]: paths },
        })),

      // Limits the width before it is stored: 150 becomes 200, 700 becomes 600, and NaN becomes
      // the minimum, 200.
      setSidebarWidth: (width) => set({ sidebarWidth: clampSidebarWidth(width) }),
      setExplorerSortOption: (explorerSortOption) => set({ explorerSortOption }),
      toggleExplorerShowHiddenFiles: () =>
        set(({ explorerShowHiddenFiles }) => ({ explorerShowHiddenFiles: !explorerShowHiddenFiles })),
      setTreeRailWidth: (width) => set({ treeRailWidth: clampTreeRailWidth(width) }),
      toggleFileTreeVisible: () => set(({ fileTreeVisible }) => ({ fileTreeVisible: !fileTreeVisible })),
    };
  });
  // The version goes along because migratePanelState judges a record by the version it was written
  // under.
  keepStore(store, {
    storage,
    key: "panel-state",
    version: PANEL_STATE_VERSION,
    select: selectKept,
    parse: migratePanelState,
  });
  return store;
}

/** Every start begins with the agent: which panel a compact screen showed is forgotten. */
function selectKept(state: PanelState): KeptPanelState {
  // Fields are named one by one, which keeps the actions and mobilePanel out. A new kept field
  // belongs here and in what migratePanelState accepts, since a member unknown there makes the
  // whole record be dropped.
  return {
    desktop: state.desktop,
    explorerTab: state.explorerTab,
    explorerTabByCheckout: state.explorerTabByCheckout,
    expandedPathsByWorkspace: state.expandedPathsByWorkspace,
    diffCollapsedFoldersByWorkspace: state.diffCollapsedFoldersByWorkspace,
    collapsedFilePathsByWorkspace: state.collapsedFilePathsByWorkspace,
    sidebarWidth: state.sidebarWidth,
    explorerSortOption: state.explorerSortOption,
    explorerShowHiddenFiles: state.explorerShowHiddenFiles,
    treeRailWidth: state.treeRailWidth,
    fileTreeVisible: state.fileTreeVisible,
  };
}

/**
 * Shared by the callers of getPanelStore; a store made directly with createPanelStore, as in
 * tests, does not touch it.
 */
let store: StoreApi<PanelStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getPanelStore(): StoreApi<PanelStore> {
  // Later calls get the same instance, so subscribers and actions meet in one state.
  return (store ??= createPanelStore(keyValueStore));
}
