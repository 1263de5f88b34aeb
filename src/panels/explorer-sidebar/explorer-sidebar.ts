/*
 * Shows, hides, toggles and queries the explorer, whose state has two homes. As an overlay or dock
 * it lives in the panel store and needs a checkout to open; as a pane it lives in the workspace's
 * layout and needs a workspace key. Each operation picks the home from the scope's form first, and
 * opening does nothing when the value for that home is missing. The plain functions read the
 * stores at the moment of the call, while the hook subscribes to them.
 */
import { useStore } from "zustand";
import { selectIsExplorerSidebarVisible } from "@/session/workspace-layout/explorer-pane";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import type { ExplorerCheckout, ExplorerTab } from "../panel-state/explorer-tab";
import { selectIsCompactFileExplorerOpen } from "../panel-state/panel-state";
import { getPanelStore } from "../panel-state/panel-store";
import { resolveExplorerSidebarPresentation, type ExplorerSidebarForm } from "./explorer-presentation";
import { getExplorerView } from "./explorer-views";

/** Where the explorer is to be shown. Without what its form needs nothing is. */
export interface ExplorerSidebarScope extends ExplorerSidebarForm {
  /**
   * Used only when the explorer is a pane.
   */
  workspaceKey?: string | null | undefined;
  /**
   * Used only for the overlay and the dock, and there only to open or toggle; hiding works without
   * it.
   */
  checkout?: ExplorerCheckout | null | undefined;
}

/** Whether its state lies with the panels of the app rather than in the workspace's layout. */
export const usesCompactExplorerSidebar = (form: ExplorerSidebarForm) =>
  resolveExplorerSidebarPresentation(form) !== "pane";

/**
 * Fetched anew on each call, since a state kept from earlier would go stale.
 */
const panels = () => getPanelStore().getState();
const layouts = () => getWorkspaceLayoutStore().getState();

/** Ends focus mode, which would hide the pane. Gives the pane's id. */
export function showExplorerPane(workspaceKey: string): string | null {
  panels().exitFocusMode();
  return layouts().showExplorerSidebar(workspaceKey);
}

export function showExplorerSidebar(scope: ExplorerSidebarScope): void {
  const { workspaceKey, checkout } = scope;
  if (usesCompactExplorerSidebar(scope)) {
    if (checkout) panels().openCompactFileExplorer(checkout);
  } else if (workspaceKey) showExplorerPane(workspaceKey);
}

export function hideExplorerSidebar(scope: ExplorerSidebarScope): void {
  if (usesCompactExplorerSidebar(scope)) panels().showMobileAgent();
  else if (scope.workspaceKey) layouts().hideExplorerSidebar(scope.workspaceKey);
}

export function isExplorerSidebarOpen(scope: ExplorerSidebarScope): boolean {
  if (usesCompactExplorerSidebar(scope)) return selectIsCompactFileExplorerOpen(panels());
  // In focus mode the layout may still count the pane as visible although it is hidden, so that is
  // asked first.
  if (!scope.workspaceKey || panels().desktop.focusModeEnabled) return false;
  return selectIsExplorerSidebarVisible(layouts(), scope.workspaceKey);
}

export function toggleExplorerSidebar(scope: ExplorerSidebarScope): void {
  // The panel store toggles by itself. For a pane, focus mode counts as closed, so a toggle then
  // leaves focus mode and shows the explorer rather than hiding it.
  if (usesCompactExplorerSidebar(scope)) {
    if (scope.checkout) panels().toggleCompactFileExplorer(scope.checkout);
  } else if (isExplorerSidebarOpen(scope)) hideExplorerSidebar(scope);
  else showExplorerSidebar(scope);
}

export function useIsExplorerSidebarOpen(scope: ExplorerSidebarScope): boolean {
  // Both stores are subscribed to whatever the form, because hooks must run in the same order on
  // each render; the form only picks the answer.
  const isCompactOpen = useStore(getPanelStore(), selectIsCompactFileExplorerOpen);
  const { workspaceKey } = scope;
  const isPaneOpen = useWorkspaceLayoutStore(
    (state) => Boolean(workspaceKey) && selectIsExplorerSidebarVisible(state, workspaceKey!),
  );
  return usesCompactExplorerSidebar(scope) ? isCompactOpen : isPaneOpen;
}

/** Shows the explorer on one of its views. */
export function openExplorerSidebarView({ view, ...scope }: ExplorerSidebarScope & { view: ExplorerTab }): void {
  const { workspaceKey, checkout } = scope;
  if (usesCompactExplorerSidebar(scope)) {
    if (!checkout) return;
    // The tab is set before opening, so the explorer does not first appear on the view it had
    // before.
    panels().setExplorerTabForCheckout({ ...checkout, tab: view });
    panels().openCompactFileExplorer(checkout);
    return;
  }
  if (!workspaceKey) return;
  const paneId = showExplorerPane(workspaceKey);
  // Without a pane id this is null or empty, which spreads to nothing, and the tab is opened with
  // no placement asked for.
  const placement = paneId && { placement: { mode: "pane" as const, paneId } };
  layouts().openTab({ workspaceKey, target: getExplorerView(view).target, intent: "reveal", ...placement });
}
