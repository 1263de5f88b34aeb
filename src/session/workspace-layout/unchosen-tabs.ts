import { workspaceTabTargetsEqual } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { findPaneById, type WorkspaceLayout } from "./layout.ts";

/**
 * When a tab goes by itself, since its agent was archived elsewhere or its shell has ended, another one takes its place.
 * Whoever was typing types on and does not mean that one: it is unchosen, and gets the keyboard only once the person turns
 * to it.
 */

interface Place {
  layout: WorkspaceLayout;
  explorerPaneId: string | null;
}

/** What takes the keyboard when it comes to the front: the tab in use, and the one that the explorer shows beside it. */
function findFrontTabs({ layout: { root, focusedPaneId }, explorerPaneId }: Place): (WorkspaceTab | undefined)[] {
  return [focusedPaneId, explorerPaneId].map((paneId) => {
    const pane = findPaneById(root, paneId);
    return pane?.hidden ? undefined : pane?.tabs.find(({ tabId }) => tabId === pane.focusedTabId);
  });
}

/** Whoever comes back to a tab has chosen it, so only those still in front stay unchosen. */
export function keepUnchosenTabs(unchosenTabIds: readonly string[], place: Place): readonly string[] {
  const front = findFrontTabs(place);
  const kept = unchosenTabIds.filter((tabId) => front.some((tab) => tab?.tabId === tabId));
  return kept.length === unchosenTabIds.length ? unchosenTabIds : kept;
}

/** The same after a change that the person has not made: what took the place of another tab joins them. */
export function addUnchosenTabs(
  unchosenTabIds: readonly string[],
  { before, ...after }: Place & { before: WorkspaceLayout },
): readonly string[] {
  const former = findFrontTabs({ ...after, layout: before });
  const added = findFrontTabs(after).flatMap((tab, index) => {
    const gone = former[index];
    if (!tab || !gone || tab.tabId === gone.tabId || unchosenTabIds.includes(tab.tabId)) return [];
    if (workspaceTabTargetsEqual(tab.target, gone.target)) return [];
    // Nobody types into an empty tab. What fills it is what the person has waited for, unless it came by itself, too.
    const isMeant = gone.target.kind === "new_tab" && !unchosenTabIds.includes(gone.tabId);
    return isMeant ? [] : [tab.tabId];
  });
  const kept = keepUnchosenTabs(unchosenTabIds, after);
  return added.length > 0 ? [...kept, ...added] : kept;
}
