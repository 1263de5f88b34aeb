import { callPluginRpc, type InvokePluginRpc } from "@/protocol/plugin-rpc";
import { PluginAttachmentSearchPayloadSchema, type PluginAttachmentSource } from "@/protocol/plugin-sdk";

/** Has the plugin look for what can be attached. Fails when it gives anything else. */
export async function searchPluginAttachments(source: PluginAttachmentSource, invoke: InvokePluginRpc, query: string) {
  return PluginAttachmentSearchPayloadSchema.parse(await callPluginRpc(source.search, invoke, { query }));
}
