/*
 * Remembers for each workspace which tab is active and which tabs are open besides those of its
 * agents. Showing and closing both go through one change function, which replaces the map instead
 * of altering it, so subscribers see a new state.
 */
import { createStore } from "zustand/vanilla";
import { createNewWorkspaceTab, type WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import { buildDeterministicWorkspaceTabId } from "@/session/workspace-tabs/workspace-tab-ids";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";

interface ShownTabs {
  /**
   * Null until something is shown, and again once the active tab is closed; no neighbour takes its
   * place.
   */
  activeTabId: string | null;
  /** Besides those of its agents, which are always there. */
  others: readonly WorkspaceTab[];
}

export const noTabs: ShownTabs = { activeTabId: null, others: [] };

/** What each workspace shows, by workspace key: the whole layout, until workspaces have panes. */
export const shownTabs = createStore<ReadonlyMap<string, ShownTabs>>(() => new Map());

function change(workspaceKey: string, next: (shown: ShownTabs) => ShownTabs): void {
  // The final true replaces the state. Zustand would otherwise merge the map into a plain object,
  // and get and set would be gone.
  shownTabs.setState((all) => new Map(all).set(workspaceKey, next(all.get(workspaceKey) ?? noTabs)), true);
}

export function createTab(target: WorkspaceTabTarget): WorkspaceTab {
  if (target.kind === "new_tab") return createNewWorkspaceTab();
  return { tabId: buildDeterministicWorkspaceTabId(target), target, createdAt: Date.now() };
}

export function showTab(workspaceKey: string, target: WorkspaceTabTarget): void {
  const tab = createTab(target);
  change(workspaceKey, ({ others }) => {
    // Agent tabs become active without being stored. Another target shown twice is matched by its
    // id and keeps its first entry, createdAt included.
    const isThere = target.kind === "agent" || others.some(({ tabId }) => tabId === tab.tabId);
    return { activeTabId: tab.tabId, others: isThere ? others : [...others, tab] };
  });
}

export function closeTab(workspaceKey: string, closedId: string): void {
  change(workspaceKey, ({ activeTabId, others }) => ({
    activeTabId: activeTabId === closedId ? null : activeTabId,
    others: others.filter(({ tabId }) => tabId !== closedId),
  }));
}
