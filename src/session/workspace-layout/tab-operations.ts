import { newId } from "../../base/random.ts";
import { buildDeterministicWorkspaceTabId, panelResourceKey } from "../workspace-tabs/workspace-tab-ids.ts";
import { workspaceTabTargetsEqual, type WorkspaceTabTarget } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import {
  getFocusedPaneIdAfterTabClose,
  createLayout,
  detachTabFromTree,
  findNearestSiblingPaneId,
  insertTabIntoPane,
  isSoleNewTabPane,
  mapPanes,
  replaceTabInTree,
  updatePaneInTree,
} from "./layout-tree.ts";
import {
  DEFAULT_PANE_ID,
  collectAllPanes,
  collectAllTabs,
  findPaneById,
  findPaneContainingTab,
  findTab,
  isLastVisibleOrdinaryPane,
  type WorkspaceLayout,
  type WorkspacePane,
} from "./layout.ts";
import { closePaneInLayout, setPaneHiddenInLayout } from "./pane-operations.ts";

/** What is done to tabs. Null means that it cannot be done, or that nothing would change. */

interface Place {
  layout: WorkspaceLayout;
  /** Null when the workspace has none. */
  explorerSidebarPaneId: string | null;
}

interface Opening extends Pick<Place, "layout"> {
  target: WorkspaceTabTarget;
  /** For a new tab. */
  pane: WorkspacePane;
  state?: unknown;
  /** Where the new tab stands, if that one is in its pane. */
  insertionPosition?: { afterTabId: string } | undefined;
}

interface OpenedTab {
  tabId: string;
  layout: WorkspaceLayout;
}

/** The pane asked for, or else the first in sight, that may hold such a tab. */
export function choosePaneForTab(
  { root }: WorkspaceLayout,
  paneId: string | null,
  canHold: (pane: WorkspacePane) => boolean,
): WorkspacePane {
  const asked = findPaneById(root, paneId);
  const panes = [...(asked ? [asked] : []), ...collectAllPanes(root)];
  // A plugin's panel that only the explorer takes has to stand somewhere while that is out of sight.
  return panes.find(canHold) ?? panes[0]!;
}

function addTab(
  { layout, target, pane, state, insertionPosition }: Opening,
  tabId: string,
  takesFocus: boolean,
): OpenedTab {
  const content = { tabId, target, ...(state !== undefined && { state }) };
  const root =
    isSoleNewTabPane(pane) && target.kind !== "new_tab"
      ? replaceTabInTree(layout.root, pane.tabs[0]!.tabId, content)
      : updatePaneInTree(layout.root, pane.id, () =>
          insertTabIntoPane(pane, {
            tab: { ...content, createdAt: Date.now() },
            afterTabId: insertionPosition?.afterTabId,
            focusedTabId: takesFocus ? tabId : (pane.focusedTabId ?? tabId),
          }),
        );
  return {
    tabId,
    layout: createLayout({ ...layout, root, focusedPaneId: takesFocus ? pane.id : layout.focusedPaneId }),
  };
}

/**
 * The tab that shows the same thing already, perhaps at another line: the pane's own one, if there are several. It is told
 * what to show now.
 */
function updateExistingTab({ layout, target, pane }: Opening): OpenedTab | null {
  if (target.kind === "new_tab") return null;
  const key = panelResourceKey(target);
  const tab = [...pane.tabs, ...collectAllTabs(layout.root)].find((open) => panelResourceKey(open.target) === key);
  if (!tab) return null;
  if (workspaceTabTargetsEqual(tab.target, target)) return { tabId: tab.tabId, layout };
  return {
    tabId: tab.tabId,
    layout: { ...layout, root: replaceTabInTree(layout.root, tab.tabId, { ...tab, target }) },
  };
}

/** A tab keeps its id when it shows another thing of its kind, so the id of a target may be taken. */
function chooseTabId({ root }: WorkspaceLayout, target: WorkspaceTabTarget, replacedTabId?: string): string {
  const tabId = buildDeterministicWorkspaceTabId(target);
  return tabId !== replacedTabId && findTab(root, tabId) ? `tab_${newId()}` : tabId;
}

/** Always a tab of its own. */
export function createTabInLayout({ createTabId, ...opening }: Opening & { createTabId: () => string }): OpenedTab {
  return addTab(opening, createTabId(), true);
}

/** Goes to the tab that shows the target, which `movesTab` brings into the pane, or opens one. */
export function revealTargetInLayout({
  movesTab,
  explorerSidebarPaneId,
  ...opening
}: Opening & Place & { movesTab: boolean }): OpenedTab {
  const existing = updateExistingTab(opening);
  if (!existing) return addTab(opening, chooseTabId(opening.layout, opening.target), true);
  const { tabId, layout } = existing;
  const toPaneId = opening.pane.id;
  const isElsewhere = movesTab && findPaneContainingTab(layout.root, tabId)?.id !== toPaneId;
  const moved = isElsewhere && moveTabToPaneInLayout({ layout, tabId, toPaneId, explorerSidebarPaneId });
  return { tabId, layout: moved || (focusTabInLayout({ layout, tabId }) ?? layout) };
}

/** The same, but the focus stays where it is. */
export function openTabInLayoutBackground(opening: Opening): OpenedTab {
  return updateExistingTab(opening) ?? addTab(opening, chooseTabId(opening.layout, opening.target), false);
}

function getParentTabId({ parentTabIdByTabId = {} }: WorkspaceLayout, tabId: string): string | undefined {
  return Object.hasOwn(parentTabIdByTabId, tabId) ? parentTabIdByTabId[tabId] : undefined;
}

/**
 * The tab to show when the one in use closes: the tab it came from, else its neighbour. One that came from the explorer
 * leaves that as it is, perhaps hidden by now.
 */
function findSuccessor({ layout, tabId, explorerSidebarPaneId }: TabOf, pane: WorkspacePane): string | undefined {
  // What closes out of sight, such as a shell that ends, brings nothing into sight.
  if (pane.hidden || pane.focusedTabId !== tabId) return undefined;
  const parent = getParentTabId(layout, tabId);
  const parentPane = parent === undefined ? null : findPaneContainingTab(layout.root, parent);
  if (parentPane === pane || (parentPane && !parentPane.hidden && parentPane.id !== explorerSidebarPaneId))
    return parent;
  const index = pane.tabIds.indexOf(tabId);
  return pane.tabIds[index + 1] ?? pane.tabIds[index - 1];
}

interface TabOf extends Place {
  tabId: string;
}

export function closeTabInLayout({ layout, tabId, explorerSidebarPaneId }: TabOf): WorkspaceLayout | null {
  const pane = findPaneContainingTab(layout.root, tabId);
  if (!pane) return null;
  const staysEmpty =
    pane.id === DEFAULT_PANE_ID ||
    pane.id === explorerSidebarPaneId ||
    isLastVisibleOrdinaryPane(layout, pane.id, explorerSidebarPaneId);
  const successor = findSuccessor({ layout, tabId, explorerSidebarPaneId }, pane);
  const fallback = findNearestSiblingPaneId(layout.root, pane.id);
  const { root } = detachTabFromTree(layout.root, tabId, () => staysEmpty);
  const focusedPaneId = getFocusedPaneIdAfterTabClose(root, { previous: layout.focusedPaneId, fallback });
  const closed = createLayout({ ...layout, root, focusedPaneId });
  return (successor !== undefined && focusTabInLayout({ layout: closed, tabId: successor })) || closed;
}

/** Shows the tab, and gives its pane the focus. */
export function focusTabInLayout({ layout, tabId }: Pick<TabOf, "layout" | "tabId">): WorkspaceLayout | null {
  const pane = findPaneContainingTab(layout.root, tabId);
  if (!pane || (pane.focusedTabId === tabId && layout.focusedPaneId === pane.id && !pane.hidden)) return null;
  return createLayout({ ...layout, root: showTab(layout, pane, tabId), focusedPaneId: pane.id });
}

/** Shows the tab in its pane. The focus stays where it is. */
export function selectTabInPaneInLayout({
  layout,
  paneId,
  tabId,
}: Pick<TabOf, "layout" | "tabId"> & { paneId: string }): WorkspaceLayout | null {
  const pane = findPaneById(layout.root, paneId);
  if (!pane?.tabIds.includes(tabId) || pane.focusedTabId === tabId) return null;
  return createLayout({ ...layout, root: showTab(layout, pane, tabId) });
}

function showTab({ root }: WorkspaceLayout, pane: WorkspacePane, tabId: string) {
  return updatePaneInTree(root, pane.id, () => ({ ...pane, focusedTabId: tabId, hidden: false }));
}

export function moveTabToPaneInLayout({
  layout,
  tabId,
  toPaneId,
  explorerSidebarPaneId,
}: TabOf & { toPaneId: string }): WorkspaceLayout | null {
  const source = findPaneContainingTab(layout.root, tabId);
  const destination = findPaneById(layout.root, toPaneId);
  if (!source || !destination || destination.hidden) return null;
  const isIntoExplorer = toPaneId === explorerSidebarPaneId;
  const isFromExplorer = source.id === explorerSidebarPaneId;
  // A pane with nothing but an empty tab is closed instead of moved.
  if (source.id !== toPaneId && !isIntoExplorer && isSoleNewTabPane(source)) {
    return isFromExplorer
      ? setPaneHiddenInLayout({ layout, paneId: source.id, hidden: true })
      : closePaneInLayout({ layout, paneId: source.id, explorerSidebarPaneId });
  }
  const staysEmpty = source.id === toPaneId || isFromExplorer || isIntoExplorer;
  const { root, tab } = detachTabFromTree(layout.root, tabId, () => staysEmpty);
  if (!tab) return null;
  const moved = mapPanes(root, (pane) => (pane.id === toPaneId ? insertTabIntoPane(pane, { tab }) : pane));
  return createLayout({ ...layout, root: moved, focusedPaneId: toPaneId });
}

/** Lets a tab show something else. Tabs that were opened from it stay its children. */
export function replaceTabTargetInLayout({
  layout,
  tabId,
  target,
  state,
  createTabId,
}: Pick<TabOf, "layout" | "tabId"> &
  Pick<Opening, "target" | "state"> & { createTabId: () => string }): OpenedTab | null {
  const tab = findTab(layout.root, tabId);
  if (!tab) return null;
  const isSameKind = tab.target.kind === target.kind;
  const isSameTarget = workspaceTabTargetsEqual(tab.target, target);
  if (isSameTarget && state === undefined) return { tabId, layout };
  const keepsId = isSameKind || tab.target.kind === "new_tab" || tab.target.kind === "draft";
  const ownId = target.kind === "draft" ? chooseTabId(layout, target, tabId) : createTabId();
  const nextId = keepsId ? tabId : ownId;
  const nextState = state ?? (isSameKind ? tab.state : undefined);
  const next = {
    tabId: nextId,
    target: isSameTarget ? tab.target : target,
    ...(nextState !== undefined && { state: nextState }),
  };
  const renamed = (id: string) => (id === tabId ? nextId : id);
  const parents = Object.entries(layout.parentTabIdByTabId ?? {});
  const parentTabIdByTabId = Object.fromEntries(parents.map((link) => [renamed(link[0]), renamed(link[1])]));
  const root = replaceTabInTree(layout.root, tabId, next);
  return { tabId: nextId, layout: createLayout({ ...layout, root, parentTabIdByTabId }) };
}

export function setTabStateInLayout({
  layout,
  tabId,
  state,
}: Pick<TabOf, "layout" | "tabId"> & { state: unknown }): WorkspaceLayout | null {
  const tab = findTab(layout.root, tabId);
  if (!tab) return null;
  const { state: _former, ...rest } = tab;
  const next: WorkspaceTab = { ...rest, ...(state !== undefined && { state }) };
  return { ...layout, root: replaceTabInTree(layout.root, tabId, next) };
}

/** The draft has become an agent. If that one has a tab already, it is the only one from now on. */
export function convertDraftToAgentInLayout({
  layout,
  tabId,
  agentId,
  explorerSidebarPaneId,
}: TabOf & { agentId: string }): OpenedTab | null {
  if (findTab(layout.root, tabId)?.target.kind !== "draft") return null;
  const target = { kind: "agent" as const, agentId };
  const twin = collectAllTabs(layout.root).find((open) => workspaceTabTargetsEqual(open.target, target));
  if (twin) return goToTwin({ layout, tabId, explorerSidebarPaneId }, twin.tabId);
  const agentTabId = chooseTabId(layout, target, tabId);
  const root = replaceTabInTree(layout.root, tabId, { tabId: agentTabId, target });
  return { tabId: agentTabId, layout: createLayout({ ...layout, root }) };
}

function goToTwin(tab: TabOf, twinId: string): OpenedTab {
  const closed = closeTabInLayout(tab) ?? tab.layout;
  return { tabId: twinId, layout: focusTabInLayout({ layout: closed, tabId: twinId }) ?? closed };
}
