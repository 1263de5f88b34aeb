import type { z } from "zod";
import type { RuvakApi } from "@/client/plugin-api/ruvak-api";
import type { PluginRpc } from "@/protocol/plugin-rpc";
import type { PluginAgentSnapshot, PluginWorkspaceSnapshot } from "@/replica/plugins/plugin-snapshots";
import type { PluginPanelLocation } from "@/session/workspace-tabs/plugin-panel-locations";

/** What a plugin's code can do wherever it runs. */
export interface PluginCapabilities {
  ruvak: RuvakApi;
  /** Calls a method of the plugin's host side. */
  rpc: <Input extends z.ZodType, Output extends z.ZodType>(
    definition: PluginRpc<Input, Output>,
    input: z.input<Input>,
  ) => Promise<z.output<Output>>;
  openSettings: (screenId: string) => void;
  openSurface: (surfaceId: string) => void;
}

export type OpenPluginPanel = (panelId: string, options?: { location?: PluginPanelLocation }) => void;

export type PluginGlobalActionContext = PluginCapabilities & { context: "global" };
export type PluginWorkspaceActionContext = PluginCapabilities & {
  context: "workspace";
  workspace: PluginWorkspaceSnapshot;
  openPanel: OpenPluginPanel;
};
export type PluginAgentActionContext = PluginCapabilities & {
  context: "agent";
  workspace: PluginWorkspaceSnapshot;
  agent: PluginAgentSnapshot;
  openPanel: OpenPluginPanel;
};

/** What a plugin's callback gets to know of the place where a person called it. */
export type PluginActionContext = PluginGlobalActionContext | PluginWorkspaceActionContext | PluginAgentActionContext;
