import { buildDeterministicWorkspaceTabId } from "../workspace-tabs/workspace-tab-ids.ts";
import { workspaceTabTargetsEqual, type WorkspaceTabTarget } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { replaceTabInTree } from "./layout-tree.ts";
import { collectAllTabs, findPaneById, findTab, type WorkspaceLayout } from "./layout.ts";
import { choosePaneForTab, closeTabInLayout, focusTabInLayout, openTabInLayoutBackground } from "./tab-operations.ts";

/** What a workspace's host tells of its agents and terminals, and how the person stands to it. */
export interface WorkspaceTabSnapshot {
  /** Until all agents are known, no agent's tab closes. */
  agentsHydrated: boolean;
  terminalsHydrated: boolean;
  /** Agents that may have a tab. */
  activeAgentIds: Iterable<string>;
  /** Agents that get one by themselves. */
  autoOpenAgentIds: Iterable<string>;
  /** The standalone ones when left out. */
  knownTerminalIds?: Iterable<string>;
  /** Terminals that get a tab by themselves. */
  standaloneTerminalIds: Iterable<string>;
  /** A terminal, or a draft's agent, is being made here, and finds its tab by itself. */
  hasActivePendingTerminalCreate?: boolean;
  hasActivePendingDraftCreate?: boolean;
  /** The person has come to the workspace, and done nothing there yet: they want whatever it shows now. */
  isUntouched?: boolean;
}

interface TabChoices {
  layout: WorkspaceLayout;
  /** Whose tabs stay although their host does not name them. */
  pinnedAgentIds: readonly string[];
  /** The agents that get no tab. */
  hiddenAgentIds: readonly string[];
  explorerSidebarPaneId: string | null;
}

type EntityTarget = Extract<WorkspaceTabTarget, { kind: "agent" | "terminal" }>;
type EntityTab = WorkspaceTab & { target: EntityTarget };

function listEntityTabs({ root }: WorkspaceLayout): EntityTab[] {
  return collectAllTabs(root).filter(
    (tab): tab is EntityTab => tab.target.kind === "agent" || tab.target.kind === "terminal",
  );
}

/** Each agent and each terminal gets one tab, and none when it is gone. The focus stays where it is. */
export function reconcileWorkspaceTabs(
  choices: TabChoices,
  snapshot: WorkspaceTabSnapshot,
): { layout: WorkspaceLayout; pinnedAgentIds: readonly string[] } {
  const { explorerSidebarPaneId } = choices;
  const active = new Set(snapshot.activeAgentIds);
  const hidden = new Set(choices.hiddenAgentIds);
  const isPinned = (id: string) => !snapshot.agentsHydrated || !active.has(id);
  const stillPinned = choices.pinnedAgentIds.filter(isPinned);
  const pinnedAgentIds = stillPinned.length === choices.pinnedAgentIds.length ? choices.pinnedAgentIds : stillPinned;
  const withPinned = (ids: Iterable<string>) => new Set([...ids, ...pinnedAgentIds].filter((id) => !hidden.has(id)));
  const standalone = new Set(snapshot.standaloneTerminalIds);

  const before = choices.layout;
  const represented = new Set(listEntityTabs(before).map(({ target }) => buildDeterministicWorkspaceTabId(target)));
  let layout = before;
  let focusedTabId = findTabInUse(before);
  const close = (tabId: string) => (layout = closeTabInLayout({ layout, tabId, explorerSidebarPaneId }) ?? layout);

  for (const ownId of represented) {
    const tabs = listEntityTabs(before).filter(({ target }) => buildDeterministicWorkspaceTabId(target) === ownId);
    if (tabs.length < 2) continue;
    const keeper = tabs.find(({ tabId }) => tabId === ownId) ?? tabs[0]!;
    const { target } = tabs[0]!;
    if (tabs.some(({ tabId }) => tabId === focusedTabId)) focusedTabId = keeper.tabId;
    if (!workspaceTabTargetsEqual(keeper.target, target)) {
      layout = { ...layout, root: replaceTabInTree(layout.root, keeper.tabId, { tabId: keeper.tabId, target }) };
    }
    for (const tab of tabs) if (tab !== keeper) close(tab.tabId);
  }

  const visible = withPinned(active);
  const terminals = new Set(snapshot.knownTerminalIds ?? standalone);
  for (const { tabId, target } of listEntityTabs(layout)) {
    const isGone =
      target.kind === "agent"
        ? snapshot.agentsHydrated && !visible.has(target.agentId)
        : snapshot.terminalsHydrated && !terminals.has(target.terminalId);
    if (isGone) close(tabId);
  }

  const missing: EntityTarget[] = [
    ...[...withPinned(snapshot.autoOpenAgentIds)].toSorted().map((agentId) => ({ kind: "agent" as const, agentId })),
    ...(snapshot.hasActivePendingTerminalCreate ? [] : [...standalone].toSorted()).map((terminalId) => ({
      kind: "terminal" as const,
      terminalId,
    })),
  ];
  for (const target of missing) {
    const isBeingMade =
      target.kind === "agent" &&
      snapshot.hasActivePendingDraftCreate &&
      !represented.has(buildDeterministicWorkspaceTabId(target));
    if (isBeingMade || listEntityTabs(layout).some((tab) => workspaceTabTargetsEqual(tab.target, target))) continue;
    const pane = choosePaneForTab(layout, layout.focusedPaneId, ({ id }) => id !== explorerSidebarPaneId);
    ({ layout } = openTabInLayoutBackground({ layout, target, pane }));
  }

  return { layout: withFocusOf(before, layout, focusedTabId), pinnedAgentIds };
}

const findTabInUse = ({ root, focusedPaneId }: WorkspaceLayout) =>
  findPaneById(root, focusedPaneId)?.focusedTabId ?? null;

/** Closing a tab gives its neighbour the focus, which is not for a tab that closed by itself. */
export function withFocusOf(
  before: WorkspaceLayout,
  layout: WorkspaceLayout,
  focusedTabId = findTabInUse(before),
): WorkspaceLayout {
  if (before.focusedPaneId === null) return layout.focusedPaneId === null ? layout : { ...layout, focusedPaneId: null };
  if (focusedTabId === null || !findTab(layout.root, focusedTabId)) return layout;
  return focusTabInLayout({ layout, tabId: focusedTabId }) ?? layout;
}
