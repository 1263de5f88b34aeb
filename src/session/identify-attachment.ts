/*
 * Derives a text key from what an attachment refers to. Workspace attachments are settled first,
 * and the others by their kind.
 */
import { isWorkspaceAttachment, type ComposerAttachment } from "./composer-attachment.ts";
import { getForgeItemKey } from "./forge-attachment.ts";
import { getAttachmentKey } from "./workspace-attachments/attachment-key.ts";
import { getWorkspaceFileAttachmentKey } from "./workspace-file-attachment.ts";

/** Equal for attachments that bring the same thing. */
export function identifyAttachment(attachment: ComposerAttachment): string {
  if (isWorkspaceAttachment(attachment)) return getAttachmentKey(attachment);
  switch (attachment.kind) {
    case "image":
      return attachment.metadata.id;
    case "file":
      return attachment.attachment.id;
    case "workspace_file":
      return `workspace-file:${getWorkspaceFileAttachmentKey(attachment)}`;
    case "plugin_resource":
      return [attachment.pluginId, attachment.sourceId, attachment.item.id].join(":");
    // The forge kinds end here. The key rests on the item alone, so a "github_pr" and a
    // "forge_change_request" that hold change request 12 both give "change_request:12".
    default:
      return getForgeItemKey(attachment.item);
  }
}
