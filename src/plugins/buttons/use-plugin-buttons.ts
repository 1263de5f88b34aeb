import { useMemo, useSyncExternalStore } from "react";
import { pluginButtonStore } from "./plugin-button-store";
import type { PluginButtonEntry } from "../records/buttons";

/** The pills above an agent's composer; with null for the agent, the buttons of the workspace's header. */
export function usePluginButtons(
  serverId: string,
  workspaceId: string,
  agentId: string | null,
): readonly PluginButtonEntry[] {
  // The store wants the same list while nothing in it changes.
  const read = useMemo(() => {
    let held: readonly PluginButtonEntry[] = [];
    return () => {
      const buttons = pluginButtonStore.getButtons({ serverId, workspaceId, agentId });
      if (buttons.length !== held.length || buttons.some((button, index) => button !== held[index])) held = buttons;
      return held;
    };
  }, [serverId, workspaceId, agentId]);
  return useSyncExternalStore(pluginButtonStore.subscribe, read, read);
}
