/*
 * Builds the object through which one running plugin reaches the app: its capabilities, the hosts,
 * its buttons and its panels. The surface runtime has to exist first, and the rest is bound to the
 * plugin's own server id or lifetime. Opening a panel goes through an action context made for the
 * place that the call names.
 */
import type { DaemonClient } from "@/client/daemon-client";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { createPluginNavigation } from "../runtime/plugin-navigation";
import type { PluginPanelLocation } from "@/session/workspace-tabs/plugin-panel-locations";
import { pluginButtonStore, type PluginButtonHandle } from "../buttons/plugin-button-store";
import type { PluginCapabilities } from "../records/action-context";
import type { PluginButton } from "../records/buttons";
import type { InstalledPlugin } from "../records/installed-plugin";
import {
  createPluginAgentActionContext,
  createPluginCapabilities,
  createPluginWorkspaceActionContext,
} from "../runtime/action-contexts";
import { createPluginClientStateSource } from "../runtime/client-state-source";
import { createPluginHosts, type PluginHosts } from "../runtime/plugin-hosts";
import { createPluginSurfaceRuntime } from "../runtime/surface-runtime";

interface PanelPlace {
  workspaceId: string;
  agentId?: string;
  location?: PluginPanelLocation;
}

/** What a running plugin reaches of the app. */
export interface PluginClientRuntime extends PluginCapabilities {
  hosts: PluginHosts;
  openPanel: (panelId: string, place: PanelPlace) => void;
  addComposerPill: (button: PluginButton) => PluginButtonHandle;
  addHeaderButton: (button: PluginButton) => PluginButtonHandle;
}

export function createPluginClientRuntime(
  plugin: InstalledPlugin,
  client: DaemonClient | null | undefined,
): PluginClientRuntime {
  const runtime = createPluginSurfaceRuntime(client, plugin);
  // Leaves before anything else is set up. The engine passes the error on, and the registry keeps
  // its message as the reason why the plugin does not run.
  if (!runtime) throw new Error("Plugin host is offline");
  const { serverId, lifetime } = plugin;
  const state = createPluginClientStateSource(serverId);
  // The general capabilities navigate without a workspace. openPanel knows one, so it makes its
  // own navigation at each call.
  return {
    ...createPluginCapabilities(plugin, runtime, createPluginNavigation({ serverId, workspaceId: null })),
    hosts: createPluginHosts(getHostRuntimeStore(), lifetime.signal),
    addComposerPill: (button) => pluginButtonStore.addComposerPill(plugin, button),
    addHeaderButton: (button) => pluginButtonStore.addHeaderButton(plugin, button),
    openPanel(panelId, { location, ...ids }) {
      const workspaceId = ids.workspaceId.trim();
      // An agent id of nothing but spaces becomes an empty string, which counts as none below: "
      // " opens the panel for the workspace.
      const agentId = ids.agentId?.trim();
      const navigation = createPluginNavigation({ serverId, workspaceId });
      const place = { plugin, runtime, navigation, state, workspaceId };
      const context = agentId
        ? createPluginAgentActionContext({ ...place, agentId })
        : createPluginWorkspaceActionContext(place);
      // Thrown to the plugin that called, so that a place without a context does not look like a
      // panel that has opened.
      if (!context) throw new Error("Plugin panel context is unavailable");
      context.openPanel(panelId, { location });
    },
  };
}
