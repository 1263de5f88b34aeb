/*
 * Reads the four parts of a plugin's address, makes each a text and passes them to the screen,
 * which gets nothing else from here.
 */
import { useLocalSearchParams } from "expo-router";
import { PluginSurfaceScreen } from "@/screens/plugin-surface/plugin-surface-screen";
import { textOf } from "../text-of";

export function PluginSurfaceRoute() {
  const { serverId, pluginId, contributionKind, contributionId } = useLocalSearchParams();
  return (
    <PluginSurfaceScreen
      serverId={textOf(serverId)}
      pluginId={textOf(pluginId)}
      contributionKind={textOf(contributionKind)}
      contributionId={textOf(contributionId)}
    />
  );
}
