/*
 * Builds attachments for plugin resources and toggles them in a composer's list. A resource is
 * recognised by plugin, source and item id together, so a changed title or icon still counts as
 * the same one.
 */
import type { PluginAttachmentItem, UserComposerAttachment } from "./composer-attachment.ts";

export type PluginResourceAttachment = Extract<UserComposerAttachment, { kind: "plugin_resource" }>;
type Source = Omit<PluginResourceAttachment, "kind" | "item">;

export function createPluginResourceAttachment(
  { pluginId, sourceId, sourceTitle, sourceIcon }: Source,
  item: PluginAttachmentItem,
): PluginResourceAttachment {
  return { kind: "plugin_resource", pluginId, sourceId, sourceTitle, sourceIcon, item };
}

/** Takes the resource out, or puts it in. */
export function togglePluginResourceAttachment(
  attachments: readonly UserComposerAttachment[],
  attachment: PluginResourceAttachment,
): UserComposerAttachment[] {
  const others = attachments.filter((each) => !isSameResource(each, attachment));
  // A shorter list means that the resource was there, and all its copies are now out. Otherwise it
  // goes to the end. The list passed in is not changed.
  return others.length < attachments.length ? others : [...attachments, attachment];
}

function isSameResource(one: UserComposerAttachment, { pluginId, sourceId, item }: PluginResourceAttachment): boolean {
  return (
    one.kind === "plugin_resource" && one.pluginId === pluginId && one.sourceId === sourceId && one.item.id === item.id
  );
}
