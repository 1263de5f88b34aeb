import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import type { DaemonClient } from "@/client/daemon-client";
import type { PluginClientSlashCommand } from "@/plugins/records/contributions";
import type { InstalledPlugin } from "@/plugins/records/installed-plugin";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { createPluginAgentActionContext, createPluginWorkspaceActionContext } from "@/plugins/runtime/action-contexts";
import { createPluginClientStateSource } from "@/plugins/runtime/client-state-source";
import { withPluginRuntime } from "@/plugins/runtime/with-plugin-runtime";
import { createPluginNavigation } from "@/plugins/runtime/plugin-navigation";
import { useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import type { ComposerPluginSlashCommand } from "../autocomplete/slash-commands";

interface Place {
  serverId: string;
  workspaceId?: string | undefined;
  /** For a draft, the draft's id. */
  agentId: string;
}

/** What plugins let a person do from this composer. Without an agent, only what is about the workspace. */
export function usePluginClientSlashCommands({
  serverId,
  workspaceId = "",
  agentId,
}: Place): readonly ComposerPluginSlashCommand[] {
  const client = useHostRuntimeClient(serverId);
  const plugins = useInstalledPlugins();
  const isWorkspaceThere = useWorkspaceExists(serverId, workspaceId);
  const isAgentThere = useSessionStore(({ sessions }) => findAgent(sessions.get(serverId), agentId) !== undefined);
  if (!client || !isWorkspaceThere) return none;
  return plugins
    .filter((plugin) => plugin.serverId === serverId)
    .flatMap((plugin) =>
      plugin.clientSlashCommands
        .filter(({ context }) => context === "workspace" || isAgentThere)
        .map((command) => {
          const { name, description, argumentHint } = command;
          const run = (args: string) => runCommand({ serverId, workspaceId, agentId, client, plugin, command, args });
          return { pluginId: plugin.id, name, description, argumentHint, run };
        }),
    );
}

const none: readonly ComposerPluginSlashCommand[] = [];

interface Run {
  serverId: string;
  workspaceId: string;
  agentId: string;
  client: DaemonClient;
  plugin: InstalledPlugin;
  command: PluginClientSlashCommand;
  args: string;
}

/** Does nothing when the workspace, the agent or the plugin has gone meanwhile. */
async function runCommand({ serverId, workspaceId, agentId, client, plugin, command, args }: Run): Promise<void> {
  if (plugin.lifetime.signal.aborted) return;
  await withPluginRuntime(client, plugin, (runtime) => {
    const navigation = createPluginNavigation({ serverId, workspaceId });
    const place = { plugin, runtime, navigation, state: createPluginClientStateSource(serverId), workspaceId };
    const context =
      command.context === "agent"
        ? createPluginAgentActionContext({ ...place, agentId })
        : createPluginWorkspaceActionContext(place);
    return context && command.onSubmit({ ...context, args });
  });
}
