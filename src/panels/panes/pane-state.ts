import { isSameList } from "@/base/is-same-list";
import { findPaneById, type WorkspaceLayout, type WorkspacePane } from "@/session/workspace-layout/layout";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import {
  normalizeWorkspaceTabTarget,
  workspaceTabTargetsEqual,
  type WorkspaceTabKind,
  type WorkspaceTabTarget,
} from "@/session/workspace-tabs/workspace-tab-target";

/** A tab as its pane shows it. */
export interface WorkspacePaneTabDescriptor {
  /** The tab's key. */
  key: string;
  tabId: string;
  kind: WorkspaceTabKind;
  target: WorkspaceTabTarget;
  state?: unknown;
}

interface PaneTab {
  descriptor: WorkspacePaneTabDescriptor;
}

export interface WorkspacePaneState {
  pane: WorkspacePane | null;
  tabs: PaneTab[];
  focusedTabId: string | null;
  /** The focused tab, or the first where that one is gone. */
  activeTabId: string | null;
  activeTab: PaneTab | null;
}

interface PaneInput {
  /** All tabs of the workspace. */
  tabs: readonly WorkspaceTab[];
  /** Without a pane all tabs count as one. */
  pane?: WorkspacePane | null;
  /** Where the pane is looked for: the one named, or the one in use. */
  layout?: WorkspaceLayout | null;
  paneId?: string | null;
}

/** Leaves out what is no tab any more: without an id, without a target, or there already. */
export function getWorkspacePaneDescriptors({ tabs, ...place }: PaneInput): WorkspacePaneTabDescriptor[] {
  const pane = findPane(place);
  const own = pane ? pane.tabIds.flatMap((id) => tabs.find(({ tabId }) => tabId === id) ?? []) : tabs;
  const descriptors = new Map<string, WorkspacePaneTabDescriptor>();
  for (const { state, ...tab } of own) {
    const tabId = tab.tabId.trim();
    const target = normalizeWorkspaceTabTarget(tab.target);
    if (tabId && target && !descriptors.has(tabId))
      descriptors.set(tabId, { key: tabId, tabId, kind: target.kind, target, state });
  }
  return [...descriptors.values()];
}

function findPane({ pane, layout, paneId }: Omit<PaneInput, "tabs">): WorkspacePane | null {
  if (pane || !layout) return pane ?? null;
  return findPaneById(layout.root, paneId?.trim() || layout.focusedPaneId);
}

export function deriveWorkspacePaneState(input: PaneInput): WorkspacePaneState {
  const pane = findPane(input);
  const tabs = getWorkspacePaneDescriptors({ tabs: input.tabs, pane }).map((descriptor) => ({ descriptor }));
  const focusedTabId = pane?.focusedTabId ?? null;
  const activeTab = tabs.find(({ descriptor }) => descriptor.tabId === focusedTabId) ?? tabs[0] ?? null;
  return { pane, tabs, focusedTabId, activeTabId: activeTab?.descriptor.tabId ?? null, activeTab };
}

/** The tabs as they were, as far as they show the same, so that their panels are not drawn anew. */
export function keepPaneTabDescriptors(
  previous: readonly WorkspacePaneTabDescriptor[],
  next: readonly WorkspacePaneTabDescriptor[],
): readonly WorkspacePaneTabDescriptor[] {
  const kept = next.map((tab) => {
    const known = previous.find(({ key }) => key === tab.key);
    if (!known || known.state !== tab.state) return tab;
    // No new tab is equal to another, but this one is the same.
    const isStillNew = known.kind === "new_tab" && tab.kind === "new_tab";
    return isStillNew || workspaceTabTargetsEqual(known.target, tab.target) ? known : tab;
  });
  return isSameList(kept, previous) ? previous : kept;
}
