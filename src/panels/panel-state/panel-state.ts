import { resolveExplorerTabForCheckout, type ExplorerCheckout, type ExplorerTab } from "./explorer-tab";

export const DEFAULT_SIDEBAR_WIDTH = 320;
export const MIN_SIDEBAR_WIDTH = 200;
export const MAX_SIDEBAR_WIDTH = 600;
export const DEFAULT_TREE_RAIL_WIDTH = 260;
export const MIN_TREE_RAIL_WIDTH = 180;
export const MAX_TREE_RAIL_WIDTH = 600;

/** A compact screen shows one of these: the agent in the middle, the list on its left, the files on its right. */
export type MobilePanelTarget = "agent" | "agent-list" | "file-explorer";

export interface MobilePanelSelection {
  target: MobilePanelTarget;
  /** One more with each change, so that of two choices the later one is known. */
  revision: number;
}

type PathsByWorkspace = Readonly<Record<string, readonly string[]>>;

/** The part that outlives the app. */
export interface KeptPanelState {
  desktop: { agentListOpen: boolean; focusModeEnabled: boolean };
  explorerTab: ExplorerTab;
  /** On which tab the explorer was left, by checkout key. */
  explorerTabByCheckout: Readonly<Record<string, ExplorerTab>>;
  /** The directories that are open in the tree of files. */
  expandedPathsByWorkspace: PathsByWorkspace;
  /** In the view of changes. */
  diffCollapsedFoldersByWorkspace: PathsByWorkspace;
  collapsedFilePathsByWorkspace: PathsByWorkspace;
  sidebarWidth: number;
  explorerSortOption: "name" | "modified" | "size";
  explorerShowHiddenFiles: boolean;
  treeRailWidth: number;
  fileTreeVisible: boolean;
}

/** What stands around the screens, and how it was left. Never changed in place. */
export interface PanelState extends KeptPanelState {
  mobilePanel: MobilePanelSelection;
}

function clampWidth(width: number, min: number, max: number): number {
  return Number.isFinite(width) ? Math.min(Math.max(width, min), max) : min;
}

export function clampSidebarWidth(width: number): number {
  return clampWidth(width, MIN_SIDEBAR_WIDTH, MAX_SIDEBAR_WIDTH);
}

export function clampTreeRailWidth(width: number): number {
  return clampWidth(width, MIN_TREE_RAIL_WIDTH, MAX_TREE_RAIL_WIDTH);
}

export function selectIsAgentListOpen({ mobilePanel, desktop }: PanelState, isCompact: boolean): boolean {
  return isCompact ? mobilePanel.target === "agent-list" : desktop.agentListOpen;
}

export function selectIsCompactFileExplorerOpen({ mobilePanel }: PanelState): boolean {
  return mobilePanel.target === "file-explorer";
}

/** The very same selection when that panel is shown already. */
export function setMobilePanelTarget(selection: MobilePanelSelection, target: MobilePanelTarget): MobilePanelSelection {
  return selection.target === target ? selection : { target, revision: selection.revision + 1 };
}

/** Shows the files of a checkout, on the tab that they were left on. */
export function buildOpenFileExplorerPatch(state: PanelState, checkout: ExplorerCheckout): Partial<PanelState> {
  const { mobilePanel, explorerTabByCheckout } = state;
  return {
    mobilePanel: setMobilePanelTarget(mobilePanel, "file-explorer"),
    explorerTab: resolveExplorerTabForCheckout({ ...checkout, explorerTabByCheckout }),
  };
}

export function buildToggleFileExplorerPatch(state: PanelState, checkout: ExplorerCheckout): Partial<PanelState> {
  return selectIsCompactFileExplorerOpen(state)
    ? { mobilePanel: setMobilePanelTarget(state.mobilePanel, "agent") }
    : buildOpenFileExplorerPatch(state, checkout);
}
