import type { ExplorerCheckout } from "../panel-state/explorer-tab";
import { getPanelInstanceAttributes } from "../panes/panel-instance-attributes";
import {
  isExplorerSidebarOpen,
  openExplorerSidebarView,
  usesCompactExplorerSidebar,
  type ExplorerSidebarScope,
} from "../explorer-sidebar/explorer-sidebar";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { selectExplorerSidebarPaneId } from "@/session/workspace-layout/explorer-pane";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import {
  collectAllTabs,
  findOrdinaryPane,
  findPaneById,
  findPaneContainingTab,
  type WorkspaceTabPlacement,
} from "@/session/workspace-layout/layout";
import { panelResourceKey } from "@/session/workspace-tabs/workspace-tab-ids";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { OpenInSidePanePreferences } from "@/ui/settings/client-settings";

interface Opening {
  workspaceKey: string | null;
  isCompact: boolean;
  target: WorkspaceTabTarget;
  /** The tab from which it is asked for. */
  parentTabId?: string | undefined;
}

interface PreferredOpening extends Opening {
  /** Where it is asked for. The person has chosen a place for each. */
  source: keyof OpenInSidePanePreferences;
  preferences: OpenInSidePanePreferences;
}

export type PullRequestOpenLocation = "main" | "side" | "explorer";

const layouts = () => getWorkspaceLayoutStore().getState();
const prefer = (paneId: string | null | undefined): { placement?: WorkspaceTabPlacement } =>
  paneId ? { placement: { mode: "prefer", paneId } } : {};

/** Whether a tab shows it, be it at other lines: then that tab is the place for it. */
function isOpen(workspaceKey: string, target: WorkspaceTabTarget): boolean {
  const key = panelResourceKey(target);
  return layouts()
    .getWorkspaceTabs(workspaceKey)
    .some((tab) => panelResourceKey(tab.target) === key);
}

/**
 * Goes to the tab that shows the target, or opens one: in the side pane, or in that of the tab it was asked for from.
 * Gives the tab's id.
 */
export function openWorkspaceTargetAtLocation({
  workspaceKey,
  isCompact,
  target,
  parentTabId,
  location,
}: Opening & { location: "side" | "main" }): string | null {
  if (!workspaceKey) return null;
  const findPlace = () => {
    if (!isCompact && location === "side") {
      return isOpen(workspaceKey, target) ? null : layouts().ensureSidePane(workspaceKey);
    }
    const { root } = layouts().getWorkspaceLayout(workspaceKey);
    return parentTabId ? findPaneContainingTab(root, parentTabId)?.id : null;
  };
  const place = prefer(findPlace());
  return layouts().openTab({ workspaceKey, target, intent: "reveal", ...place, ...(parentTabId && { parentTabId }) });
}

export function openPreferredWorkspaceTarget({ source, preferences, ...opening }: PreferredOpening): string | null {
  return openWorkspaceTargetAtLocation({ ...opening, location: preferences[source] ? "side" : "main" });
}

/**
 * Like `openPreferredWorkspaceTarget`, but reuses the tab in front if that shows the same kind of thing and nothing
 * unsaved, so that tabs do not pile up.
 */
export function openPreferredWorkspacePreview({
  serverId,
  workspaceId,
  lastMainPaneId,
  ...opening
}: PreferredOpening & WorkspacePlace & { lastMainPaneId: string }): string | null {
  const { workspaceKey, target, isCompact, parentTabId } = opening;
  if (!workspaceKey) return null;
  if (isOpen(workspaceKey, target)) return openPreferredWorkspaceTarget(opening);
  const explorerPaneId = selectExplorerSidebarPaneId(layouts(), workspaceKey);
  const isBeside = !isCompact && opening.preferences[opening.source];
  const paneId = isBeside
    ? layouts().ensureSidePane(workspaceKey)
    : findOrdinaryPane(layouts().getWorkspaceLayout(workspaceKey), explorerPaneId, lastMainPaneId)?.id;
  const pane = findPaneById(layouts().getWorkspaceLayout(workspaceKey).root, paneId ?? null);
  if (!pane) return null;
  const shown = pane.tabs.find(({ tabId }) => tabId === pane.focusedTabId);
  const isPreview =
    shown?.target.kind === target.kind &&
    (target.kind === "working_diff" ||
      (target.kind === "file" && !getPanelInstanceAttributes({ serverId, workspaceId, tabId: shown.tabId }).modified));
  if (isPreview) return layouts().replaceTab(workspaceKey, shown.tabId, target);
  const parent = parentTabId ?? shown?.tabId;
  return layouts().openTab({
    workspaceKey,
    target,
    intent: "reveal",
    placement: { mode: "pane", paneId: pane.id },
    ...(parent && { parentTabId: parent }),
  });
}

/** Goes to the tab that shows the target, or opens one in the pane in use. */
export function openTargetInFocusedPane(workspaceKey: string, target: WorkspaceTabTarget): void {
  const tabId = layouts().openTab({ workspaceKey, target, intent: "reveal", placement: { mode: "focused" } });
  if (tabId) layouts().focusTab(workspaceKey, tabId);
}

export function openWorkspaceTargetBeside({
  workspaceKey,
  target,
  parentTabId,
}: Omit<Opening, "isCompact">): string | null {
  if (!workspaceKey) return null;
  const paneId = layouts().ensureSidePane(workspaceKey);
  return layouts().openTab({
    workspaceKey,
    target,
    intent: "reveal",
    ...(paneId && { placement: { mode: "pane", paneId } }),
    ...(parentTabId && { parentTabId }),
  });
}

interface ChangesOpening extends ExplorerSidebarScope {
  workspaceKey: string | null;
  checkout: ExplorerCheckout;
  preferences: OpenInSidePanePreferences;
}

/** As a tab where there are panes, else in the explorer. */
export function openWorkspaceChanges({ preferences, ...scope }: ChangesOpening): string | null {
  if (usesCompactExplorerSidebar(scope)) {
    openExplorerSidebarView({ ...scope, view: "changes" });
    return null;
  }
  return openPreferredWorkspaceTarget({ ...scope, target: { kind: "working_diff" }, source: "diffs", preferences });
}

/** First the list of changes beside the conversation, and from there the changes themselves. */
export function openComposerChanges(opening: ChangesOpening): string | null {
  if (usesCompactExplorerSidebar(opening) || isExplorerSidebarOpen(opening)) return openWorkspaceChanges(opening);
  openExplorerSidebarView({ ...opening, view: "changes" });
  return null;
}

export function openWorkspacePullRequest({
  destination,
  ...scope
}: ExplorerSidebarScope & { workspaceKey: string | null; destination: PullRequestOpenLocation }): string | null {
  if (usesCompactExplorerSidebar(scope) || destination === "explorer") {
    openExplorerSidebarView({ ...scope, view: "pr" });
    return null;
  }
  return openWorkspaceTargetAtLocation({ ...scope, target: { kind: "pull_request" }, location: destination });
}

/** Once for each workspace, without taking the focus. */
export function autoOpenWorkspacePullRequest(
  workspaceKey: string | null,
  destination: PullRequestOpenLocation,
): string | null {
  if (!workspaceKey) return null;
  return layouts().autoOpenPullRequestTab(workspaceKey, () => {
    const layout = layouts().getWorkspaceLayout(workspaceKey);
    if (collectAllTabs(layout.root).some(({ target }) => target.kind === "pull_request")) return {};
    const explorerPaneId = selectExplorerSidebarPaneId(layouts(), workspaceKey);
    if (destination === "side") return prefer(layouts().ensureSidePane(workspaceKey, { focus: false }));
    if (destination === "main") return prefer(findOrdinaryPane(layout, explorerPaneId)?.id);
    const explorer = findPaneById(layout.root, explorerPaneId);
    const changes = explorer?.tabs.find(({ target }) => target.kind === "changes_tree");
    return { ...prefer(explorer?.id), ...(changes && { insertionPosition: { afterTabId: changes.tabId } }) };
  });
}
