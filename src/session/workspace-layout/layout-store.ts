import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { newId } from "@/base/random";
import { panelTargetSupportsHostForWorkspaceKey } from "../workspace-tabs/panel-hosts.ts";
import { normalizeWorkspaceTabTarget, type WorkspaceTabTarget } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import {
  createWorkspaceLayoutWithExplorerSidebar,
  defaultWorkspaceLayoutIds,
  type WorkspaceLayoutIds,
} from "./default-layouts.ts";
import { createLayout, type SplitPosition } from "./layout-tree.ts";
import {
  collectAllPanes,
  collectAllTabs,
  findPaneById,
  findPaneContainingTab,
  findTab,
  type WorkspaceLayout,
  type WorkspacePane,
  type WorkspaceTabPlacement,
} from "./layout.ts";
import { keepSharesOfSameNeighbours } from "./kept-shares.ts";
import {
  closePaneInLayout,
  focusPaneInLayout,
  reorderPaneTabsInLayout,
  setPaneHiddenInLayout,
  splitPaneEmptyInLayout,
  splitPaneInLayout,
  splitWorkspaceRootRightInLayout,
} from "./pane-operations.ts";
import { reconcileWorkspaceTabs, withFocusOf, type WorkspaceTabSnapshot } from "./reconcile-tabs.ts";
import {
  keepWorkspaceFocusOutOfExplorerSidebar,
  resolveExplorerSidebarPaneId,
  restoreWorkspaceLayout,
} from "./restore-layout.ts";
import { clampNormalizedSizes } from "./split-shares.ts";
import { readStoredLayouts, toStoredLayouts, type KeptLayouts } from "./stored-layouts.ts";
import {
  choosePaneForTab,
  closeTabInLayout,
  convertDraftToAgentInLayout,
  createTabInLayout,
  focusTabInLayout,
  moveTabToPaneInLayout,
  openTabInLayoutBackground,
  replaceTabTargetInLayout,
  revealTargetInLayout,
  selectTabInPaneInLayout,
  setTabStateInLayout,
} from "./tab-operations.ts";
import { addUnchosenTabs, keepUnchosenTabs } from "./unchosen-tabs.ts";

type ByWorkspace<Value> = Readonly<Record<string, Value>>;

/** Whose doing a change is. Others are the host, its agents, and whoever uses another device. */
type ChangedBy = "person" | "others";

/** The pane that gets the focus back once all who took it away have said so. */
interface WorkspaceFocusRestoration {
  restorePaneId: string | null;
  tokens: readonly string[];
}

export interface OpenWorkspaceTabRequest {
  workspaceKey: string;
  target: WorkspaceTabTarget;
  /** "new" always makes a tab, "reveal" goes to the one that shows the target, "background" leaves the focus alone. */
  intent: "new" | "background" | "reveal";
  placement?: WorkspaceTabPlacement;
  insertionPosition?: { afterTabId: string };
  /** Keeps an agent's tab although its host does not name the agent. */
  pin?: boolean;
  /** Gets the focus back when the tab closes. */
  parentTabId?: string;
  /** For a new tab. */
  state?: unknown;
}

/** By workspace key. What is absent is as it begins. */
export interface WorkspaceLayouts extends KeptLayouts {
  hiddenAgentIdsByWorkspace: ByWorkspace<readonly string[]>;
  focusRestorationByWorkspace: ByWorkspace<WorkspaceFocusRestoration>;
  /** In front, but not because the person wanted them there: the keyboard is not for them yet. */
  unchosenTabIdsByWorkspace: ByWorkspace<readonly string[]>;
}

/** How the panes and tabs of all workspaces stand. An action that cannot be done changes nothing. */
export interface WorkspaceLayoutStoreState extends WorkspaceLayouts {
  /** Also for a workspace that was never touched. */
  getWorkspaceLayout: (workspaceKey: string) => WorkspaceLayout;
  getWorkspaceTabs: (workspaceKey: string) => WorkspaceTab[];

  openTab: (request: OpenWorkspaceTabRequest) => string | null;
  /** Only once for each workspace: a tab that was closed does not come back. */
  autoOpenPullRequestTab: (
    workspaceKey: string,
    choosePlace: () => Pick<OpenWorkspaceTabRequest, "placement" | "insertionPosition">,
  ) => string | null;
  replaceTab: (workspaceKey: string, tabId: string, target: WorkspaceTabTarget, state?: unknown) => string | null;
  convertDraftToAgent: (workspaceKey: string, tabId: string, agentId: string) => string | null;
  setTabState: (workspaceKey: string, tabId: string, state: unknown) => void;

  focusTab: (workspaceKey: string, tabId: string) => void;
  selectTabInPane: (workspaceKey: string, paneId: string, tabId: string) => void;
  focusPane: (workspaceKey: string, paneId: string) => void;
  /** Takes the focus from all panes, for a while. Gives the token that ends it. */
  unfocusPane: (workspaceKey: string) => string | null;
  restorePaneFocus: (workspaceKey: string, token: string) => void;

  closeTab: (workspaceKey: string, tabId: string, by?: ChangedBy) => void;
  /** The explorer is only hidden. */
  closePane: (workspaceKey: string, paneId: string) => void;

  splitPane: (
    workspaceKey: string,
    split: { tabId: string; targetPaneId: string; position: SplitPosition },
  ) => string | null;
  splitPaneEmpty: (workspaceKey: string, split: { targetPaneId: string; position: SplitPosition }) => string | null;
  moveTabToPane: (workspaceKey: string, tabId: string, toPaneId: string) => void;
  /** The pane on the right that things open in which belong beside the work. */
  ensureSidePane: (workspaceKey: string, options?: { focus?: boolean }) => string | null;
  showExplorerSidebar: (workspaceKey: string) => string | null;
  hideExplorerSidebar: (workspaceKey: string) => void;

  reorderTabs: (workspaceKey: string, tabIds: readonly string[]) => void;
  reorderTabsInPane: (workspaceKey: string, paneId: string, tabIds: readonly string[]) => void;
  resizeSplit: (workspaceKey: string, groupId: string, sizes: readonly number[]) => void;
  resizeExplorerSidebar: (workspaceKey: string, width: number) => void;

  hideAgent: (workspaceKey: string, agentId: string) => void;
  unhideAgent: (workspaceKey: string, agentId: string) => void;
  unpinAgent: (workspaceKey: string, agentId: string) => void;
  reconcileTabs: (workspaceKey: string, snapshot: WorkspaceTabSnapshot) => void;

  /** For a workspace that is gone for good. */
  purgeWorkspace: (workspaceKey: string) => void;
  purgeWorkspaces: (isGone: (workspaceKey: string) => boolean) => void;
}

export type WorkspaceLayoutStore = StoreApi<WorkspaceLayoutStoreState> & { kept: KeptStore | null };

const nothing: WorkspaceLayouts = {
  layoutByWorkspace: {},
  splitSizesByWorkspace: {},
  explorerSidebarWidthByWorkspace: {},
  pinnedAgentIdsByWorkspace: {},
  hiddenAgentIdsByWorkspace: {},
  focusRestorationByWorkspace: {},
  unchosenTabIdsByWorkspace: {},
  explorerSidebarPaneIdByWorkspace: {},
  sidePaneIdByWorkspace: {},
  pullRequestTabAutoOpenedByWorkspace: {},
};
const fields = Object.keys(nothing) as (keyof WorkspaceLayouts)[];
const nobody: readonly string[] = [];

function without<Value>(values: ByWorkspace<Value>, key: string): ByWorkspace<Value> {
  if (!(key in values)) return values;
  const { [key]: _gone, ...others } = values;
  return others;
}

const withValue = <Value>(values: ByWorkspace<Value>, key: string, value: Value): ByWorkspace<Value> =>
  values[key] === value ? values : { ...values, [key]: value };

const withIds = (ids: ByWorkspace<readonly string[]>, key: string, next: readonly string[]) =>
  next.length > 0 ? withValue(ids, key, next) : without(ids, key);

function withId(ids: ByWorkspace<readonly string[]>, key: string, id: string): ByWorkspace<readonly string[]> {
  return ids[key]?.includes(id) ? ids : { ...ids, [key]: [...(ids[key] ?? []), id] };
}

function withoutId(ids: ByWorkspace<readonly string[]>, key: string, id: string): ByWorkspace<readonly string[]> {
  if (!ids[key]?.includes(id)) return ids;
  const left = ids[key].filter((other) => other !== id);
  return withIds(ids, key, left);
}

const createTabId = () => `tab_${newId()}`;

export function createWorkspaceLayoutStore(
  { createNodeId, createFocusRestorationToken }: WorkspaceLayoutIds = defaultWorkspaceLayoutIds,
  storage: KeyValueStore | null = null,
): WorkspaceLayoutStore {
  /** So that a workspace without a layout has the same one whenever it is looked at. */
  const untouched = new Map<string, WorkspaceLayout>();

  const store = createStore<WorkspaceLayoutStoreState>()((set, get) => {
    /** Calls no listener when every field is the same. */
    function change(next: Partial<WorkspaceLayouts>): void {
      const state = get();
      if (fields.some((field) => field in next && next[field] !== state[field])) set(next);
    }

    function getWorkspaceLayout(key: string): WorkspaceLayout {
      const stored = get().layoutByWorkspace[key];
      if (stored) return stored;
      const layout = untouched.get(key) ?? createWorkspaceLayoutWithExplorerSidebar();
      untouched.set(key, layout);
      return layout;
    }
    const findExplorer = (key: string) =>
      resolveExplorerSidebarPaneId(getWorkspaceLayout(key), get().explorerSidebarPaneIdByWorkspace[key]);

    /**
     * Stores a changed layout and what follows from it. Once a pane has the focus, no other waits to get it back; a
     * side pane that is gone is forgotten; the explorer never gets the focus. What others bring to the front is unchosen.
     */
    function commit(
      key: string,
      layout: WorkspaceLayout,
      more: Partial<WorkspaceLayouts> = {},
      by: ChangedBy = "person",
    ): void {
      const { layoutByWorkspace, focusRestorationByWorkspace, sidePaneIdByWorkspace } = get();
      const { splitSizesByWorkspace, unchosenTabIdsByWorkspace } = get();
      const sizes = splitSizesByWorkspace[key];
      const sidePaneId = sidePaneIdByWorkspace[key];
      const explorer = resolveExplorerSidebarPaneId(layout, get().explorerSidebarPaneIdByWorkspace[key]);
      const before = getWorkspaceLayout(key);
      const settled = keepWorkspaceFocusOutOfExplorerSidebar(layout, explorer, before.focusedPaneId);
      const unchosen = unchosenTabIdsByWorkspace[key] ?? nobody;
      const after = { layout: settled, explorerPaneId: explorer };
      const nextUnchosen =
        by === "person" ? keepUnchosenTabs(unchosen, after) : addUnchosenTabs(unchosen, { before, ...after });
      change({
        layoutByWorkspace: withValue(layoutByWorkspace, key, settled),
        unchosenTabIdsByWorkspace: withIds(unchosenTabIdsByWorkspace, key, nextUnchosen),
        ...(settled.focusedPaneId && { focusRestorationByWorkspace: without(focusRestorationByWorkspace, key) }),
        ...(sizes && {
          splitSizesByWorkspace: withValue(
            splitSizesByWorkspace,
            key,
            keepSharesOfSameNeighbours(sizes, { before: before.root, after: layout.root, explorerPaneId: explorer }),
          ),
        }),
        ...(sidePaneId &&
          !findPaneById(layout.root, sidePaneId) && {
            sidePaneIdByWorkspace: withValue(sidePaneIdByWorkspace, key, null),
          }),
        ...more,
      });
    }

    /** The person has turned to the tab. */
    const choose = (key: string, tabId: string) =>
      change({ unchosenTabIdsByWorkspace: withoutId(get().unchosenTabIdsByWorkspace, key, tabId) });

    const canHold = (key: string, target: WorkspaceTabTarget, pane: Pick<WorkspacePane, "id">) =>
      panelTargetSupportsHostForWorkspaceKey(key, target, pane.id === findExplorer(key) ? "explorer" : "main");

    return {
      ...nothing,
      getWorkspaceLayout,
      getWorkspaceTabs: (key) => (key ? collectAllTabs(getWorkspaceLayout(key).root) : []),

      openTab({ workspaceKey: key, intent, placement = { mode: "ambient" }, pin, parentTabId, ...request }) {
        const target = normalizeWorkspaceTabTarget(request.target);
        if (!key || !target) return null;
        const { insertionPosition, state } = request;
        const layout = getWorkspaceLayout(key);
        const explorer = findExplorer(key);
        const paneId = "paneId" in placement ? placement.paneId : layout.focusedPaneId;
        const pane = choosePaneForTab(layout, paneId, (each) => canHold(key, target, each));
        const opening = { layout, target, pane, insertionPosition };
        const open = {
          new: () => createTabInLayout({ ...opening, state, createTabId }),
          background: () => openTabInLayoutBackground(opening),
          reveal: () =>
            revealTargetInLayout({
              ...opening,
              movesTab: placement.mode === "pane",
              explorerSidebarPaneId: explorer,
            }),
        };
        const opened = open[intent]();
        // Whoever opens something from the explorer comes back to what the pane showed.
        const isFromExplorer = parentTabId && findPaneContainingTab(layout.root, parentTabId)?.id === explorer;
        const linked = attachParentTab(opened, isFromExplorer ? pane.focusedTabId : parentTabId);
        const agentId = target.kind === "agent" && target.agentId;
        const more = {
          ...(agentId && { hiddenAgentIdsByWorkspace: withoutId(get().hiddenAgentIdsByWorkspace, key, agentId) }),
          ...(agentId && pin && { pinnedAgentIdsByWorkspace: withId(get().pinnedAgentIdsByWorkspace, key, agentId) }),
        };
        commit(key, linked, more, intent === "background" ? "others" : "person");
        if (intent !== "background") choose(key, opened.tabId);
        return opened.tabId;
      },
      autoOpenPullRequestTab(key, choosePlace) {
        if (!key || get().pullRequestTabAutoOpenedByWorkspace[key]) return null;
        const target = { kind: "pull_request" as const };
        const tabId = get().openTab({ workspaceKey: key, target, intent: "background", ...choosePlace() });
        const opened = get().pullRequestTabAutoOpenedByWorkspace;
        if (tabId) change({ pullRequestTabAutoOpenedByWorkspace: withValue(opened, key, true) });
        return tabId;
      },
      replaceTab(key, tabId, rawTarget, state) {
        const target = normalizeWorkspaceTabTarget(rawTarget);
        const layout = getWorkspaceLayout(key);
        const replaced = target && replaceTabTargetInLayout({ layout, tabId, target, state, createTabId });
        if (!replaced) return null;
        // Whoever fills an empty tab has turned to it.
        if (findTab(layout.root, tabId)?.target.kind === "new_tab") choose(key, tabId);
        const hidden = get().hiddenAgentIdsByWorkspace;
        const hiddenAgentIdsByWorkspace = target.kind === "agent" ? withoutId(hidden, key, target.agentId) : hidden;
        commit(key, replaced.layout, { hiddenAgentIdsByWorkspace });
        return replaced.tabId;
      },
      convertDraftToAgent(key, tabId, agentId) {
        const layout = getWorkspaceLayout(key);
        const explorerSidebarPaneId = findExplorer(key);
        const converted = convertDraftToAgentInLayout({ layout, tabId, agentId, explorerSidebarPaneId });
        if (!converted) return null;
        commit(key, converted.layout, {
          hiddenAgentIdsByWorkspace: withoutId(get().hiddenAgentIdsByWorkspace, key, agentId),
        });
        return converted.tabId;
      },
      setTabState(key, tabId, state) {
        const layout = setTabStateInLayout({ layout: getWorkspaceLayout(key), tabId, state });
        if (layout) commit(key, layout);
      },

      focusTab(key, tabId) {
        choose(key, tabId);
        const layout = getWorkspaceLayout(key);
        const paneId = findPaneContainingTab(layout.root, tabId)?.id;
        if (paneId && paneId === findExplorer(key)) {
          const shown = setPaneHiddenInLayout({ layout, paneId, hidden: false }) ?? layout;
          return commit(key, selectTabInPaneInLayout({ layout: shown, paneId, tabId }) ?? shown);
        }
        const focused = focusTabInLayout({ layout, tabId });
        if (focused) commit(key, focused);
      },
      selectTabInPane(key, paneId, tabId) {
        const layout = selectTabInPaneInLayout({ layout: getWorkspaceLayout(key), paneId, tabId });
        if (layout) commit(key, layout);
      },
      focusPane(key, paneId) {
        const shownTabId = findPaneById(getWorkspaceLayout(key).root, paneId)?.focusedTabId;
        if (shownTabId) choose(key, shownTabId);
        const layout = paneId !== findExplorer(key) && focusPaneInLayout({ layout: getWorkspaceLayout(key), paneId });
        if (layout) commit(key, layout);
      },
      unfocusPane(key) {
        if (!key) return null;
        const token = createFocusRestorationToken();
        const layout = getWorkspaceLayout(key);
        const restorations = get().focusRestorationByWorkspace;
        const { restorePaneId, tokens } = restorations[key] ?? { restorePaneId: layout.focusedPaneId, tokens: [] };
        commit(key, layout.focusedPaneId === null ? layout : { ...layout, focusedPaneId: null }, {
          focusRestorationByWorkspace: { ...restorations, [key]: { restorePaneId, tokens: [...tokens, token] } },
        });
        return token;
      },
      restorePaneFocus(key, token) {
        const restorations = get().focusRestorationByWorkspace;
        const restoration = restorations[key];
        if (!restoration?.tokens.includes(token)) return;
        const layout = getWorkspaceLayout(key);
        const tokens = restoration.tokens.filter((other) => other !== token);
        if (layout.focusedPaneId === null && tokens.length > 0) {
          return change({ focusRestorationByWorkspace: { ...restorations, [key]: { ...restoration, tokens } } });
        }
        const pane = findPaneById(layout.root, restoration.restorePaneId);
        const isToRestore = layout.focusedPaneId === null && pane && !pane.hidden;
        commit(key, isToRestore ? { ...layout, focusedPaneId: pane.id } : layout, {
          focusRestorationByWorkspace: without(restorations, key),
        });
      },

      closeTab(key, tabId, by) {
        const layout = getWorkspaceLayout(key);
        const explorerSidebarPaneId = findExplorer(key);
        const pane = findPaneContainingTab(layout.root, tabId);
        if (!pane) return;
        const isLast = pane.tabs.length === 1;
        // A new tab stands for an empty pane, which closes with it.
        if (isLast && pane.tabs[0]!.target.kind === "new_tab") return get().closePane(key, pane.id);
        const closed = closeTabInLayout({ layout, tabId, explorerSidebarPaneId });
        if (!closed) return;
        const isExplorer = pane.id === explorerSidebarPaneId;
        const left =
          isExplorer && isLast ? setPaneHiddenInLayout({ layout: closed, paneId: pane.id, hidden: true }) : null;
        const next = left ?? closed;
        commit(key, by === "others" ? withFocusOf(layout, next) : next, {}, by);
      },
      closePane(key, paneId) {
        const layout = getWorkspaceLayout(key);
        const explorerSidebarPaneId = findExplorer(key);
        const closed =
          paneId === explorerSidebarPaneId
            ? setPaneHiddenInLayout({ layout, paneId, hidden: true })
            : closePaneInLayout({ layout, paneId, explorerSidebarPaneId });
        if (closed) commit(key, closed);
      },

      splitPane(key, { tabId, targetPaneId, position }) {
        const layout = getWorkspaceLayout(key);
        const target = findTab(layout.root, tabId)?.target;
        if (!target || targetPaneId === findExplorer(key)) return null;
        if (!panelTargetSupportsHostForWorkspaceKey(key, target, "main")) return null;
        const split = splitPaneInLayout({ layout, tabId, targetPaneId, position, createNodeId });
        if (split) commit(key, split.layout);
        return split?.paneId ?? null;
      },
      splitPaneEmpty(key, { targetPaneId, position }) {
        if (!key || targetPaneId === findExplorer(key)) return null;
        const layout = getWorkspaceLayout(key);
        const split = splitPaneEmptyInLayout({ layout, targetPaneId, position, createNodeId });
        if (split) commit(key, split.layout);
        return split?.paneId ?? null;
      },
      moveTabToPane(key, tabId, toPaneId) {
        const layout = getWorkspaceLayout(key);
        const explorerSidebarPaneId = findExplorer(key);
        const target = findTab(layout.root, tabId)?.target;
        if (!target || !canHold(key, target, { id: toPaneId })) return;
        const moved = moveTabToPaneInLayout({ layout, tabId, toPaneId, explorerSidebarPaneId });
        if (!moved) return;
        const usable =
          toPaneId === explorerSidebarPaneId ? restoreWorkspaceLayout(moved, toPaneId, createNodeId) : moved;
        commit(key, usable);
      },
      ensureSidePane(key, { focus = true } = {}) {
        if (!key) return null;
        const layout = getWorkspaceLayout(key);
        const known = get().sidePaneIdByWorkspace[key];
        if (known && known !== findExplorer(key) && findPaneById(layout.root, known)) return known;
        const split = splitWorkspaceRootRightInLayout({ layout, createNodeId });
        if (!split) return null;
        commit(key, focus ? split.layout : { ...split.layout, focusedPaneId: layout.focusedPaneId }, {
          sidePaneIdByWorkspace: withValue(get().sidePaneIdByWorkspace, key, split.paneId),
        });
        return split.paneId;
      },
      showExplorerSidebar(key) {
        if (!key) return null;
        const { root, focusedPaneId } = getWorkspaceLayout(key);
        const beside = findPaneById(root, focusedPaneId) ?? collectAllPanes(root)[0];
        const paneId =
          findExplorer(key) ??
          (beside ? get().splitPaneEmpty(key, { targetPaneId: beside.id, position: "right" }) : null);
        if (!paneId) return null;
        const layout = getWorkspaceLayout(key);
        const shown = setPaneHiddenInLayout({ layout, paneId, hidden: false }) ?? layout;
        const paneIds = get().explorerSidebarPaneIdByWorkspace;
        change({
          layoutByWorkspace: withValue(
            get().layoutByWorkspace,
            key,
            keepWorkspaceFocusOutOfExplorerSidebar(shown, paneId, focusedPaneId),
          ),
          explorerSidebarPaneIdByWorkspace: withValue(paneIds, key, paneId),
        });
        return paneId;
      },
      hideExplorerSidebar(key) {
        const paneId = findExplorer(key);
        const layout = paneId && setPaneHiddenInLayout({ layout: getWorkspaceLayout(key), paneId, hidden: true });
        if (layout) commit(key, layout);
      },

      reorderTabs(key, tabIds) {
        const layout = getWorkspaceLayout(key);
        const ordered = reorderPaneTabsInLayout({ layout, paneId: layout.focusedPaneId ?? "", tabIds });
        if (ordered) commit(key, ordered);
      },
      reorderTabsInPane(key, paneId, tabIds) {
        const layout = reorderPaneTabsInLayout({ layout: getWorkspaceLayout(key), paneId, tabIds });
        if (layout) commit(key, layout);
      },
      resizeSplit(key, groupId, sizes) {
        const all = get().splitSizesByWorkspace;
        if (!key || !groupId) return;
        change({ splitSizesByWorkspace: { ...all, [key]: { ...all[key], [groupId]: clampNormalizedSizes(sizes) } } });
      },
      resizeExplorerSidebar(key, width) {
        if (!key || !Number.isFinite(width) || width <= 0) return;
        const widths = get().explorerSidebarWidthByWorkspace;
        change({ explorerSidebarWidthByWorkspace: withValue(widths, key, width) });
      },

      hideAgent: (key, agentId) =>
        change({ hiddenAgentIdsByWorkspace: withId(get().hiddenAgentIdsByWorkspace, key, agentId) }),
      unhideAgent: (key, agentId) =>
        change({ hiddenAgentIdsByWorkspace: withoutId(get().hiddenAgentIdsByWorkspace, key, agentId) }),
      unpinAgent: (key, agentId) =>
        change({ pinnedAgentIdsByWorkspace: withoutId(get().pinnedAgentIdsByWorkspace, key, agentId) }),
      reconcileTabs(key, snapshot) {
        if (!key) return;
        const explorerSidebarPaneId = findExplorer(key);
        const { pinnedAgentIdsByWorkspace: pinned, hiddenAgentIdsByWorkspace: hidden } = get();
        const before = getWorkspaceLayout(key);
        const pinnedAgentIds = pinned[key] ?? nobody;
        const start = keepWorkspaceFocusOutOfExplorerSidebar(before, explorerSidebarPaneId, before.focusedPaneId);
        const next = reconcileWorkspaceTabs(
          { layout: start, explorerSidebarPaneId, pinnedAgentIds, hiddenAgentIds: hidden[key] ?? nobody },
          snapshot,
        );
        const more = {
          pinnedAgentIdsByWorkspace: withIds(pinned, key, next.pinnedAgentIds),
          ...(snapshot.isUntouched && { unchosenTabIdsByWorkspace: without(get().unchosenTabIdsByWorkspace, key) }),
        };
        commit(key, next.layout, more, "others");
      },

      purgeWorkspace(key) {
        untouched.delete(key);
        get().purgeWorkspaces((other) => other === key);
      },
      purgeWorkspaces(isGone) {
        const state = get();
        const gone = new Set(fields.flatMap((field) => Object.keys(state[field])).filter(isGone));
        if (gone.size === 0) return;
        const left = fields.map((field) => {
          const entries = Object.entries<unknown>(state[field]).filter(([key]) => !gone.has(key));
          return [field, Object.fromEntries(entries)];
        });
        change(Object.fromEntries(left) as Partial<WorkspaceLayouts>);
      },
    };
  });

  const kept =
    storage &&
    keepStore(store, {
      storage,
      key: "workspace-layout-state",
      version: 2,
      select: (state): KeptLayouts => ({
        layoutByWorkspace: state.layoutByWorkspace,
        splitSizesByWorkspace: state.splitSizesByWorkspace,
        explorerSidebarWidthByWorkspace: state.explorerSidebarWidthByWorkspace,
        pinnedAgentIdsByWorkspace: state.pinnedAgentIdsByWorkspace,
        explorerSidebarPaneIdByWorkspace: state.explorerSidebarPaneIdByWorkspace,
        sidePaneIdByWorkspace: state.sidePaneIdByWorkspace,
        pullRequestTabAutoOpenedByWorkspace: state.pullRequestTabAutoOpenedByWorkspace,
      }),
      parse: (stored, version) => readStoredLayouts(stored, version, createNodeId),
      toStored: toStoredLayouts,
    });
  return Object.assign(store, { kept });
}

/** A tab that is asked for from itself, such as a file at another line, keeps the one that it came from. */
function attachParentTab(
  { layout, tabId }: { layout: WorkspaceLayout; tabId: string },
  parentTabId: string | null | undefined,
): WorkspaceLayout {
  if (!parentTabId || parentTabId === tabId || !findTab(layout.root, parentTabId)) return layout;
  return createLayout({
    ...layout,
    parentTabIdByTabId: { ...layout.parentTabIdByTabId, [tabId]: parentTabId },
  });
}
