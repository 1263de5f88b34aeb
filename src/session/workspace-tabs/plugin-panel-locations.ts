/** Where in a workspace a plugin's panel can stand: among the tabs of the main area, or in the explorer. */
export type PluginPanelLocation = "workspace" | "explorer";

/** What a plugin says of one of its panels. */
export interface PluginPanelPlaces {
  id: string;
  /** The main area alone when left out. */
  locations?: readonly PluginPanelLocation[];
}

const workspaceOnly: readonly PluginPanelLocation[] = ["workspace"];

export function getPluginPanelLocations({ locations = workspaceOnly }: PluginPanelPlaces) {
  return locations;
}

export function pluginPanelSupportsLocation(panel: PluginPanelPlaces, location: PluginPanelLocation): boolean {
  return getPluginPanelLocations(panel).includes(location);
}

/** Where the panel opens. Throws when it cannot open in the place that was asked for, or nowhere at all. */
export function resolvePluginPanelOpenLocation(
  panel: PluginPanelPlaces,
  requested?: PluginPanelLocation,
): PluginPanelLocation {
  const locations = getPluginPanelLocations(panel);
  const preferred = locations.includes("workspace") ? "workspace" : locations[0];
  const location = requested ?? preferred;
  if (location && locations.includes(location)) return location;
  throw new Error(`Workspace panel ${panel.id} does not support ${requested ?? "any"} location`);
}
