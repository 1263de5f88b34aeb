/*
 * Answers the tab layouts' questions about plugin panels from the registry's snapshot, read anew
 * at each call, so that a plugin that has gone is not found any more.
 */
import { installedPluginPanels } from "@/session/workspace-tabs/panel-hosts";
import { pluginRegistry } from "./plugin-registry";

/** Tells the workspaces' layouts where plugins' panels can stand. */
export function connectPluginPanels(): void {
  installedPluginPanels.connect({
    getServerIds: (pluginId) =>
      pluginRegistry
        .getSnapshot()
        .filter(({ id }) => id === pluginId)
        .map(({ serverId }) => serverId),
    findPanel(serverId, { pluginId, panelId, context }) {
      const plugin = pluginRegistry.getSnapshot().find((each) => each.serverId === serverId && each.id === pluginId);
      // Null both when the host does not run the plugin and when the panel is registered for the
      // other context.
      return plugin?.workspacePanels.find((panel) => panel.id === panelId && panel.context === context) ?? null;
    },
  });
}
