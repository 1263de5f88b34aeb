import { Port } from "../../base/port.ts";
import { findServerIdOfWorkspaceKey } from "../workspace-identity.ts";
import { pluginPanelSupportsLocation, type PluginPanelPlaces } from "./plugin-panel-locations.ts";
import type { WorkspaceTabKind, WorkspaceTabTarget } from "./workspace-tab-target.ts";

/** What a tab stands in: an ordinary pane, or that of the explorer beside them. */
export type PanelHost = "main" | "explorer";

type PluginTabTarget = Extract<WorkspaceTabTarget, { kind: "plugin" }>;

/** What the layouts ask of the installed plugins. */
export interface InstalledPluginPanels {
  /** The hosts that run the plugin. */
  getServerIds: (pluginId: string) => readonly string[];
  /** Null when that host has no such plugin, or the plugin no such panel. */
  findPanel: (serverId: string, target: PluginTabTarget) => PluginPanelPlaces | null;
}

/** The registry of plugins stands higher, and connects itself here. */
export const installedPluginPanels = new Port<InstalledPluginPanels>();

const explorerKinds: readonly WorkspaceTabKind[] = [
  "files",
  "changes_tree",
  "pull_request",
  "new_tab",
  "terminal",
  "plugin",
];

export function panelSupportsHost(kind: WorkspaceTabKind, host: PanelHost): boolean {
  return host === "main" || explorerKinds.includes(kind);
}

/** Also asks a plugin's panel itself. A panel that is not installed now can stand anywhere, and so keeps its place. */
export function panelTargetSupportsHost(serverId: string, target: WorkspaceTabTarget, host: PanelHost): boolean {
  if (target.kind !== "plugin") return panelSupportsHost(target.kind, host);
  const panel = installedPluginPanels.current?.findPanel(serverId, target);
  return !panel || pluginPanelSupportsLocation(panel, host === "main" ? "workspace" : "explorer");
}

/** For layouts, which know their workspace by its key alone. */
export function panelTargetSupportsHostForWorkspaceKey(
  workspaceKey: string,
  target: WorkspaceTabTarget,
  host: PanelHost,
): boolean {
  const serverIds = (target.kind === "plugin" && installedPluginPanels.current?.getServerIds(target.pluginId)) || [];
  return panelTargetSupportsHost(findServerIdOfWorkspaceKey(workspaceKey, serverIds) ?? "", target, host);
}
