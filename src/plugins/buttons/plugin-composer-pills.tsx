import { PluginButtonHost } from "./plugin-button";
import { usePluginButtons } from "./use-plugin-buttons";

interface Props {
  serverId: string;
  workspaceId: string;
  agentId: string;
}

export function useHasPluginComposerPills({ serverId, workspaceId, agentId }: Props): boolean {
  return usePluginButtons(serverId, workspaceId, agentId).length > 0;
}

/** What plugins do with an agent, in the track above its composer. */
export function PluginComposerPills({ serverId, workspaceId, agentId }: Props) {
  return usePluginButtons(serverId, workspaceId, agentId).map((entry) => (
    <PluginButtonHost key={entry.key} entry={entry} />
  ));
}
