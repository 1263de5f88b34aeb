/*
 * Makes first-light's tabs the workspace layout: opening a tab goes to showTab, and the layout
 * counts as hydrated from the start.
 */
import { provideWorkspaceLayout } from "@/replica/opening-workspaces/go-to-workspace";
import { showTab } from "./shown-tabs";

export function provideFirstLightLayout(): void {
  provideWorkspaceLayout({
    isWorkspaceLayoutHydrated: () => true,
    subscribe: () => () => {},
    openTab: ({ workspaceKey, target }) => showTab(workspaceKey, target),
    showExplorerSidebar: () => null,
  });
}
