import { z } from "zod";
import { envelope, request, response } from "./message.ts";
import {
  PluginCatalogEntrySchema,
  PluginIdSchema,
  PluginListItemSchema,
  PluginLogEntrySchema,
} from "./plugin-records.ts";
import {
  PluginSourceStatusItemSchema,
  PluginSourceUpdateItemSchema,
  PluginUpdatePreviewSchema,
  PluginUpdateProposalSchema,
  PluginUpdateResultSchema,
  PluginUpdateSelectionSchema,
} from "./plugin-updates.ts";

const pluginId = PluginIdSchema;
/** Absent: every plugin. */
const onePlugin = PluginIdSchema.optional();
const plugin = PluginListItemSchema;

export const PluginCatalogGetRequestSchema = request("plugin.catalog.get.request");
export const PluginCatalogGetResponseSchema = response("plugin.catalog.get.response", {
  plugins: z.array(PluginCatalogEntrySchema),
});

export const PluginListRequestSchema = request("plugin.list.request");
export const PluginListResponseSchema = response("plugin.list.response", { plugins: z.array(plugin) });

export const PluginLogsGetRequestSchema = request("plugin.logs.get.request", { pluginId });
export const PluginLogsGetResponseSchema = response("plugin.logs.get.response", {
  pluginId,
  entries: z.array(PluginLogEntrySchema),
});

export const PluginDirectoryInstallRequestSchema = request("plugin.directory.install.request", {
  path: z.string().min(1),
  id: PluginIdSchema.optional(),
});
export const PluginDirectoryInstallResponseSchema = response("plugin.directory.install.response", { plugin });

export const PluginDirectoryInspectRequestSchema = request("plugin.directory.inspect.request", {
  path: z.string().min(1),
});
export const PluginDirectoryInspectResponseSchema = response("plugin.directory.inspect.response", {
  id: PluginIdSchema,
});

export const PluginSourceInstallRequestSchema = request("plugin.source.install.request", {
  /** As the user typed it; the daemon finds out what it names. */
  source: z.string().min(1),
  id: PluginIdSchema.optional(),
  ref: z.string().min(1).optional(),
  pluginPath: z.string().min(1).optional(),
});
export const PluginSourceInstallResponseSchema = response("plugin.source.install.response", { plugin });

export const PluginSourceStatusRequestSchema = request("plugin.source.status.request", { pluginId: onePlugin });
export const PluginSourceStatusResponseSchema = response("plugin.source.status.response", {
  plugins: z.array(PluginSourceStatusItemSchema),
});

export const PluginSourceUpdateRequestSchema = request("plugin.source.update.request", { pluginId: onePlugin });
export const PluginSourceUpdateResponseSchema = response("plugin.source.update.response", {
  plugins: z.array(PluginSourceUpdateItemSchema),
});

export const PluginUpdatePreviewRequestSchema = request("plugin.source.update.preview.request", {
  pluginId: onePlugin,
  target: PluginUpdateSelectionSchema.optional(),
});
export const PluginUpdatePreviewResponseSchema = response("plugin.source.update.preview.response", {
  plugins: z.array(PluginUpdatePreviewSchema),
});

export const PluginUpdateApplyRequestSchema = request("plugin.source.update.apply.request", {
  proposals: z.array(PluginUpdateProposalSchema).min(1),
});
export const PluginUpdateApplyResponseSchema = response("plugin.source.update.apply.response", {
  plugins: z.array(PluginUpdateResultSchema),
});

export const PluginReloadRequestSchema = request("plugin.reload.request", { pluginId });
export const PluginReloadResponseSchema = response("plugin.reload.response", { plugin });

export const PluginEnableRequestSchema = request("plugin.enable.request", { pluginId });
export const PluginEnableResponseSchema = response("plugin.enable.response", { plugin });

export const PluginDisableRequestSchema = request("plugin.disable.request", { pluginId });
export const PluginDisableResponseSchema = response("plugin.disable.response", { plugin });

export const PluginRemoveRequestSchema = request("plugin.remove.request", { pluginId });
export const PluginRemoveResponseSchema = envelope("plugin.remove.response", z.strictObject({ requestId: z.string() }));

/** Calls a method of the plugin's own. What it takes or gives may be nothing, and then JSON leaves the key out. */
export const PluginRpcInvokeRequestSchema = request("plugin.rpc.invoke.request", {
  pluginId,
  method: z.string().min(1),
  input: z.unknown().optional(),
});
export const PluginRpcInvokeResponseSchema = response("plugin.rpc.invoke.response", {
  output: z.unknown().optional(),
});

export const pluginInboundMessages = [
  PluginCatalogGetRequestSchema,
  PluginListRequestSchema,
  PluginLogsGetRequestSchema,
  PluginDirectoryInstallRequestSchema,
  PluginDirectoryInspectRequestSchema,
  PluginSourceInstallRequestSchema,
  PluginSourceStatusRequestSchema,
  PluginSourceUpdateRequestSchema,
  PluginUpdatePreviewRequestSchema,
  PluginUpdateApplyRequestSchema,
  PluginReloadRequestSchema,
  PluginEnableRequestSchema,
  PluginDisableRequestSchema,
  PluginRemoveRequestSchema,
  PluginRpcInvokeRequestSchema,
] as const;

export const pluginOutboundMessages = [
  PluginCatalogGetResponseSchema,
  PluginListResponseSchema,
  PluginLogsGetResponseSchema,
  PluginDirectoryInstallResponseSchema,
  PluginDirectoryInspectResponseSchema,
  PluginSourceInstallResponseSchema,
  PluginSourceStatusResponseSchema,
  PluginSourceUpdateResponseSchema,
  PluginUpdatePreviewResponseSchema,
  PluginUpdateApplyResponseSchema,
  PluginReloadResponseSchema,
  PluginEnableResponseSchema,
  PluginDisableResponseSchema,
  PluginRemoveResponseSchema,
  PluginRpcInvokeResponseSchema,
] as const;
