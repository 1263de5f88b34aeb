import { ownEntry } from "@/base/own-entry";
import { collectAllPanes, findPaneById, findTab, type WorkspaceLayout } from "@/session/workspace-layout/layout";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";

interface ChatTarget {
  /** The tab that shows the chat. */
  tabId: string;
  /** Of the message that is being written there. */
  draftKey: string;
}

function toChatTarget(serverId: string, tab: WorkspaceTab | null | undefined): ChatTarget | null {
  if (!tab) return null;
  const { tabId, target } = tab;
  if (target.kind === "agent") return { tabId, draftKey: buildDraftStoreKey({ serverId, agentId: target.agentId }) };
  if (target.kind !== "draft") return null;
  return { tabId, draftKey: buildDraftStoreKey({ serverId, agentId: tabId, draftId: target.draftId }) };
}

/** The chat that the person most likely means: the one in use, or the one that the tab in use was opened from. */
export function resolveFocusedChatTarget({
  serverId,
  layout,
}: {
  serverId: string;
  layout: WorkspaceLayout | undefined;
}): ChatTarget | null {
  if (!layout) return null;
  const { root, focusedPaneId, parentTabIdByTabId } = layout;
  const toTarget = (tabId: string | null | undefined) => toChatTarget(serverId, tabId ? findTab(root, tabId) : null);
  const focusedTabId = findPaneById(root, focusedPaneId)?.focusedTabId;
  const inUse = toTarget(focusedTabId) ?? (focusedTabId && toTarget(ownEntry(parentTabIdByTabId, focusedTabId)));
  if (inUse) return inUse;
  for (const pane of collectAllPanes(root)) {
    const shown = toTarget(pane.focusedTabId);
    if (shown) return shown;
  }
  return null;
}
