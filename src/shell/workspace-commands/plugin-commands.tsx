/*
 * Collects what the plugin entries depend on and registers the finished entries with the command
 * center, drawing nothing itself. The host comes first, since the client, the plugins, the
 * sessions and the source id all hang on it. The workspace and the agent are then checked against
 * what is known of that host, and an id that fails its check is passed on as null, which removes
 * the items that need it.
 */
import { usePathname } from "expo-router";
import { toErrorMessage } from "@/base/error-message";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { parseServerIdFromPathname } from "@/navigation/host-routes";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { createPluginClientStateSource } from "@/plugins/runtime/client-state-source";
import { withPluginRuntime } from "@/plugins/runtime/with-plugin-runtime";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { createPluginNavigation } from "@/plugins/runtime/plugin-navigation";
import { useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey, normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import { useToast } from "@/ui/overlays/toast";
import { buildPluginCommandCenterContributions, getFocusedAgentId } from "./plugin-command-center-contributions";

/** Offers what the plugins of the host on screen can do. */
export function PluginCommands(): null {
  const selection = useActiveWorkspaceSelection();
  const pathname = usePathname();
  const toast = useToast();
  // The selected workspace decides the host, and the path is asked only when nothing is selected.
  const serverId = selection?.serverId ?? parseServerIdFromPathname(pathname) ?? "";
  const client = useHostRuntimeClient(serverId);
  const plugins = useInstalledPlugins().filter((plugin) => plugin.serverId === serverId);
  const workspaceId = selection?.workspaceId ?? null;
  // As long as this is false, the builder gets null for the workspace and offers global items
  // only.
  const isThere = useWorkspaceExists(serverId, workspaceId);
  const focusedAgentId = useWorkspaceLayoutStore((state) =>
    selection ? getFocusedAgentId(state.getWorkspaceLayout(buildWorkspaceKey(selection))) : null,
  );
  // The focused tab may show an agent that works elsewhere, so its workspace is compared with the
  // selected one. The null check keeps two missing ids from counting as a match.
  const agentId = useSessionStore(({ sessions }) => {
    const agent = focusedAgentId === null ? undefined : findAgent(sessions.get(serverId), focusedAgentId);
    const id = normalizeWorkspaceOpaqueId(agent?.workspaceId);
    return id !== null && id === normalizeWorkspaceOpaqueId(workspaceId) ? focusedAgentId : null;
  });
  const actions = buildPluginCommandCenterContributions({
    plugins,
    run: (plugin, action) => withPluginRuntime(client, plugin, action),
    state: createPluginClientStateSource(serverId),
    workspaceId: isThere ? workspaceId : null,
    agentId,
    navigation: createPluginNavigation({ serverId, workspaceId }),
    reportError: (error) => toast.error(toErrorMessage(error)),
  });
  // The list is built even while there is no client, so this flag has to cover that case.
  const enabled = client !== null && plugins.length > 0;
  // With the host in the source id, the entries of two hosts are registered under different names.
  useCommandCenterActions({ sourceId: serverId ? `plugins:${serverId}` : "plugins", enabled, actions });
  return null;
}
