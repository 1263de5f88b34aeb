/*
 * Turns a plugin's wish to open something into navigation on one host. Settings and surfaces are
 * routes that need only the host, while both kinds of panel go through openPanel, which makes them
 * tabs of the workspace. Ids are not checked here; that is left to the caller.
 */
import { router } from "expo-router";
import { buildPluginSettingsRoute, buildPluginSurfaceRoute } from "@/navigation/plugin-routes";
import { showExplorerPane, usesCompactExplorerSidebar } from "@/panels/explorer-sidebar/explorer-sidebar";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import type { PluginPanelLocation } from "@/session/workspace-tabs/plugin-panel-locations";
import type { WorkspaceTabPlacement } from "@/session/workspace-layout/layout";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { isCompactFormFactor } from "@/ui/use-compact-form-factor";

/** How a plugin of one host moves the person around the app. The panels need a workspace. */
export function createPluginNavigation({ serverId, workspaceId }: { serverId: string; workspaceId: string | null }) {
  function openPanel(target: WorkspaceTabTarget, location: PluginPanelLocation): void {
    // Thrown only when a panel is opened, so that settings and surfaces can still be opened
    // without a workspace.
    if (!workspaceId) throw new Error("No active workspace");
    let placement: WorkspaceTabPlacement | undefined;
    // On a compact screen the explorer cannot show a plugin's panel, which opens as a tab like any other.
    if (location === "explorer" && !usesCompactExplorerSidebar({ isCompact: isCompactFormFactor() })) {
      // The explorer has to be shown first, since the tab is placed by the id of its pane. Without
      // one this fails before anything is navigated.
      const paneId = showExplorerPane(buildWorkspaceKey({ serverId, workspaceId }));
      if (!paneId) throw new Error("Explorer is unavailable");
      placement = { mode: "pane", paneId };
    }
    // Spreading undefined adds nothing, so without a pane the call has no placement key at all.
    navigateToWorkspace({ serverId, workspaceId, target, ...(placement && { placement }) });
  }
  return {
    openSettings: (pluginId: string, screenId: string) =>
      router.push(buildPluginSettingsRoute(serverId, pluginId, screenId)),
    openSurface: (pluginId: string, id: string) =>
      router.push(buildPluginSurfaceRoute(serverId, pluginId, { kind: "surface", id })),
    openWorkspacePanel: (pluginId: string, panelId: string, location: PluginPanelLocation) =>
      openPanel({ kind: "plugin", pluginId, panelId, context: "workspace" }, location),
    openAgentPanel: (pluginId: string, panelId: string, agentId: string, location: PluginPanelLocation) =>
      openPanel({ kind: "plugin", pluginId, panelId, context: "agent", agentId }, location),
  };
}
export type PluginNavigation = ReturnType<typeof createPluginNavigation>;
