import { buildWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { findPaneContainingTab } from "@/session/workspace-layout/layout";

interface DraftPlace {
  serverId: string;
  workspaceId: string;
  draftId: string;
}

function findDraftTab(place: DraftPlace) {
  const workspaceKey = buildWorkspaceKey(place);
  const layouts = getWorkspaceLayoutStore().getState();
  const tabs = layouts.getWorkspaceTabs(workspaceKey);
  const tab = tabs.find(({ target }) => target.kind === "draft" && target.draftId === place.draftId);
  return { workspaceKey, layouts, tabs, tab };
}

/** The tab stays the same, and so does what is in it. */
export function turnDraftTabIntoAgent(place: DraftPlace, agentId: string): void {
  const { workspaceKey, layouts, tabs, tab } = findDraftTab(place);
  if (!tab) return;
  // The host may have told of the agent before it answered. Of the two tabs, the one that is on screen stays.
  const twin = tabs.find(({ target }) => target.kind === "agent" && target.agentId === agentId);
  if (twin) {
    const pane = findPaneContainingTab(layouts.getWorkspaceLayout(workspaceKey).root, twin.tabId);
    if (pane?.focusedTabId === twin.tabId) return layouts.closeTab(workspaceKey, tab.tabId);
    layouts.closeTab(workspaceKey, twin.tabId);
  }
  layouts.replaceTab(workspaceKey, tab.tabId, { kind: "agent", agentId });
}

/** Opens a tab for the draft unless it has one: what has come back into it could not be found otherwise. */
export function keepDraftTab(place: DraftPlace): void {
  const { workspaceKey, layouts, tab } = findDraftTab(place);
  const { draftId } = place;
  if (!tab) layouts.openTab({ workspaceKey, target: { kind: "draft", draftId }, intent: "background" });
}
