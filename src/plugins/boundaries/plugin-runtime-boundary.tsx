import { QueryClientProvider } from "@tanstack/react-query";
import type { ReactNode } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import type { InstalledPlugin } from "../records/installed-plugin";
import { createPluginClientStateSource } from "../runtime/client-state-source";
import { PluginClientStateProvider, PluginRpcProvider, RuvakApiProvider } from "../runtime/plugin-contexts";
import { usePluginSurfaceRuntime } from "../runtime/surface-runtime";

interface Props {
  plugin: InstalledPlugin;
  client: DaemonClient;
  children: ReactNode;
}

/**
 * Gives a plugin's components what they can ask for: the plugin's own query cache, its host, the part of the plugin
 * that runs there, and what the app knows of the host's workspaces and agents. Draws nothing until the plugin's
 * runtime is there.
 */
export function PluginRuntimeBoundary({ plugin, client, children }: Props) {
  const runtime = usePluginSurfaceRuntime(client, plugin);
  const state = createPluginClientStateSource(plugin.serverId);
  return (
    runtime && (
      <QueryClientProvider client={plugin.queryClient}>
        <RuvakApiProvider ruvak={runtime.ruvak}>
          <PluginRpcProvider invoke={runtime.invoke}>
            <PluginClientStateProvider source={state}>{children}</PluginClientStateProvider>
          </PluginRpcProvider>
        </RuvakApiProvider>
      </QueryClientProvider>
    )
  );
}
