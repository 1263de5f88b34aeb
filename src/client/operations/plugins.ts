import type { PluginUpdateProposal } from "../../protocol/plugin-updates.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk } from "./ask.ts";
import { requireFeature } from "./require-feature.ts";

/** Fetching a plugin from where it is published. */
const SOURCE_TIMEOUT_MS = 300_000;

/** The plugins that a daemon has installed. */
export function pluginOperations({ connection, requests }: ClientCore) {
  const ask = createAsk(requests);
  const requirePluginUpdates = () => requireFeature(connection, "pluginSourceUpdates", "review plugin updates");

  async function managePlugin(action: "reload" | "enable" | "disable", pluginId: string) {
    const type = `plugin.${action}.request` as const;
    return (await ask({ type, pluginId })).plugin;
  }

  return {
    async getPluginCatalog() {
      return (await ask({ type: "plugin.catalog.get.request" })).plugins;
    },
    async listPlugins() {
      return (await ask({ type: "plugin.list.request" })).plugins;
    },
    async getPluginLogs(pluginId: string) {
      return (await ask({ type: "plugin.logs.get.request", pluginId })).entries;
    },

    async installDirectoryPlugin(path: string, id?: string) {
      return (await ask({ type: "plugin.directory.install.request", path, id: id || undefined })).plugin;
    },
    /** Says under which id the directory's plugin would be installed. */
    inspectDirectoryPlugin: (path: string) => ask({ type: "plugin.directory.inspect.request", path }),
    async installPluginSource({ source, id, ref }: FieldsOf<"plugin.source.install.request", "pluginPath">) {
      requireFeature(connection, "pluginSourceInstallation", "install plugin sources");
      const submission = { source, id: id || undefined, ref: ref || undefined };
      return (await ask({ type: "plugin.source.install.request", ...submission }, undefined, SOURCE_TIMEOUT_MS)).plugin;
    },

    /** How far the plugins, or the one that is named, are behind their sources. */
    async getPluginSourceStatus(pluginId?: string) {
      return (await ask({ type: "plugin.source.status.request", pluginId: pluginId || undefined })).plugins;
    },
    async updatePluginSources(pluginId?: string) {
      return (await ask({ type: "plugin.source.update.request", pluginId: pluginId || undefined })).plugins;
    },
    /** Fails unless the daemon lets the user see updates before they are made. */
    requirePluginUpdates,
    async previewPluginUpdates(options: FieldsOf<"plugin.source.update.preview.request"> = {}) {
      requirePluginUpdates();
      const request = { type: "plugin.source.update.preview.request" as const, ...options };
      return (await ask(request, undefined, SOURCE_TIMEOUT_MS)).plugins;
    },
    async applyPluginUpdates(proposals: PluginUpdateProposal[]) {
      requirePluginUpdates();
      const request = { type: "plugin.source.update.apply.request" as const, proposals };
      return (await ask(request, undefined, SOURCE_TIMEOUT_MS)).plugins;
    },

    managePlugin,
    reloadPlugin: (pluginId: string) => managePlugin("reload", pluginId),
    enablePlugin: (pluginId: string) => managePlugin("enable", pluginId),
    disablePlugin: (pluginId: string) => managePlugin("disable", pluginId),
    async removePlugin(pluginId: string): Promise<void> {
      await ask({ type: "plugin.remove.request", pluginId });
    },

    /** Calls a method of the plugin's own. */
    async invokePluginRpc(pluginId: string, method: string, input: unknown) {
      return (await ask({ type: "plugin.rpc.invoke.request", pluginId, method, input })).output;
    },
  };
}
