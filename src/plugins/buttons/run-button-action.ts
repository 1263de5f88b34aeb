/*
 * Calls a plugin's `onSelect` within the plugin's runtime, handing it a context built from the
 * place where the button was pressed. The promise settles with the plugin's work, so a caller can
 * await it.
 */
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { createPluginNavigation } from "../runtime/plugin-navigation";
import type { PluginActionContext } from "../records/action-context";
import type { PluginButtonEntry } from "../records/buttons";
import { createPluginAgentActionContext, createPluginWorkspaceActionContext } from "../runtime/action-contexts";
import { createPluginClientStateSource } from "../runtime/client-state-source";
import { withPluginRuntime } from "../runtime/with-plugin-runtime";

/** Calls the plugin with the workspace, and the agent, at which its button was pressed. */
export function runButtonAction(
  { installation: plugin, context }: PluginButtonEntry,
  onSelect: (context: PluginActionContext) => unknown,
): Promise<void> {
  const { serverId } = plugin;
  const { workspaceId, agentId } = context;
  // A host without a snapshot gives an undefined client, which is passed on as it is.
  return withPluginRuntime(getHostRuntimeStore().getSnapshot(serverId)?.client, plugin, (runtime) => {
    const navigation = createPluginNavigation({ serverId, workspaceId });
    const place = { plugin, runtime, navigation, state: createPluginClientStateSource(serverId), workspaceId };
    const given =
      agentId === undefined
        ? createPluginWorkspaceActionContext(place)
        : createPluginAgentActionContext({ ...place, agentId });
    // Comes before the call, so the plugin never gets an empty context when its place was closed
    // while the button still stood there.
    if (!given) throw new Error("The workspace or the agent of this button is no longer there");
    return onSelect(given);
  });
}
