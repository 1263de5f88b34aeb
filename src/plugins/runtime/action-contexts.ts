/*
 * Builds what an action of a plugin is handed: the host's API, its own RPC, and functions that
 * open its settings, surfaces and panels. The workspace and the agent context share the same
 * capabilities and add snapshots, read once when the context is made, and an openPanel bound to
 * that place. Ids are looked up in the plugin's own lists, and an unknown one throws before any
 * navigation.
 */
import { callPluginRpc } from "@/protocol/plugin-rpc";
import type { PluginNavigation } from "./plugin-navigation";
import { resolvePluginPanelOpenLocation } from "@/session/workspace-tabs/plugin-panel-locations";
import type {
  OpenPluginPanel,
  PluginAgentActionContext,
  PluginCapabilities,
  PluginWorkspaceActionContext,
} from "../records/action-context";
import type { InstalledPlugin } from "../records/installed-plugin";
import type { PluginClientStateSource } from "./client-state-source";
import type { PluginSurfaceRuntime } from "./surface-runtime";

/** What the plugin has registered counts when a function is called, not before. */
export function createPluginCapabilities(
  plugin: InstalledPlugin,
  { ruvak, invoke }: PluginSurfaceRuntime,
  navigation: Pick<PluginNavigation, "openSettings" | "openSurface">,
): PluginCapabilities {
  return {
    ruvak,
    // The runtime's invoke already carries the plugin's id, so the definition and the input are
    // enough.
    rpc: (definition, input) => callPluginRpc(definition, invoke, input),
    openSettings(screenId) {
      if (!plugin.settingsScreens.some(({ id }) => id === screenId))
        throw new Error(`Plugin settings screen is unavailable: ${screenId}`);
      navigation.openSettings(plugin.id, screenId);
    },
    openSurface(surfaceId) {
      if (!plugin.surfaces.some(({ id }) => id === surfaceId))
        throw new Error(`Plugin surface is unavailable: ${surfaceId}`);
      navigation.openSurface(plugin.id, surfaceId);
    },
  };
}

interface WorkspacePlace {
  plugin: InstalledPlugin;
  runtime: PluginSurfaceRuntime;
  navigation: PluginNavigation;
  state: PluginClientStateSource;
  workspaceId: string;
}

/**
 * A null agentId stands for an action on the workspace itself.
 */
function openPanelWith({ plugin, navigation }: WorkspacePlace, agentId: string | null): OpenPluginPanel {
  return (panelId, options) => {
    // A panel with context "agent" is found only when there is an agent: with agentId "a1" it
    // opens for that agent, with null it counts as unavailable. A "workspace" panel is found
    // either way, and opens without the agent.
    const panel = plugin.workspacePanels.find(
      ({ id, context }) => id === panelId && (agentId !== null || context === "workspace"),
    );
    if (!panel) throw new Error(`Workspace panel is unavailable: ${panelId}`);
    const location = resolvePluginPanelOpenLocation(panel, options?.location);
    if (panel.context === "agent" && agentId !== null) navigation.openAgentPanel(plugin.id, panelId, agentId, location);
    else navigation.openWorkspacePanel(plugin.id, panelId, location);
  };
}

/** Null when there is no such workspace. */
export function createPluginWorkspaceActionContext(place: WorkspacePlace): PluginWorkspaceActionContext | null {
  const workspace = place.state.getWorkspace(place.workspaceId);
  if (!workspace) return null;
  const capabilities = createPluginCapabilities(place.plugin, place.runtime, place.navigation);
  return { context: "workspace", ...capabilities, workspace, openPanel: openPanelWith(place, null) };
}

/** Null when there is no such agent in that workspace. */
export function createPluginAgentActionContext(
  place: WorkspacePlace & { agentId: string },
): PluginAgentActionContext | null {
  const workspace = place.state.getWorkspace(place.workspaceId);
  const agent = place.state.getAgent(place.agentId);
  // A missing agent has no workspaceId to compare, so this one test covers both no agent and an
  // agent of another workspace.
  if (!workspace || agent?.workspaceId !== workspace.id) return null;
  const capabilities = createPluginCapabilities(place.plugin, place.runtime, place.navigation);
  return { context: "agent", ...capabilities, workspace, agent, openPanel: openPanelWith(place, agent.id) };
}
