import { useSyncExternalStore } from "react";
import type { z } from "zod";
import type { RuvakApi } from "@/client/plugin-api/ruvak-api";
import { callPluginRpc, type PluginRpc } from "@/protocol/plugin-rpc";
import type { PluginAgentSnapshot, PluginWorkspaceSnapshot } from "@/replica/plugins/plugin-snapshots";
import { usePluginClientStateSource, usePluginRpcInvoke, useRuvakApi } from "../runtime/plugin-contexts";

// For what plugins draw. All of these are exports of "@ravaviva/plugin/client".

/** Calls a method of the plugin's host side. */
export function useRpc<Input extends z.ZodType, Output extends z.ZodType>(
  definition: PluginRpc<Input, Output>,
): (input: z.input<Input>) => Promise<z.output<Output>> {
  const invoke = usePluginRpcInvoke();
  return (input) => callPluginRpc(definition, invoke, input);
}

/** The host that this is drawn for. */
export function useRuvak(): RuvakApi {
  return useRuvakApi();
}

/** Null when the host has no such workspace. */
export function useWorkspace(workspaceId: string): PluginWorkspaceSnapshot | null {
  const source = usePluginClientStateSource();
  return useSyncExternalStore(source.subscribe, () => source.getWorkspace(workspaceId));
}

/** Null when the host has no such agent. */
export function useAgent(agentId: string): PluginAgentSnapshot | null {
  const source = usePluginClientStateSource();
  return useSyncExternalStore(source.subscribe, () => source.getAgent(agentId));
}
