import type { AttachmentMetadata } from "@/session/attachment-metadata";
import {
  isWorkspaceAttachment,
  type ComposerAttachment,
  type WorkspaceAttachment,
} from "@/session/composer-attachment";

/** Shows what is attached, where there is something to show. */
export function openComposerAttachment({
  attachment,
  setLightboxMetadata,
  openWorkspaceAttachment,
  openExternalUrl,
}: {
  attachment: ComposerAttachment;
  setLightboxMetadata: (image: AttachmentMetadata) => void;
  openWorkspaceAttachment: (opened: { attachment: WorkspaceAttachment }) => unknown;
  /** The address comes from outside: this must be what lets only web addresses through. */
  openExternalUrl: (url: string) => unknown;
}): void {
  if (attachment.kind === "image") setLightboxMetadata(attachment.metadata);
  else if (isWorkspaceAttachment(attachment)) openWorkspaceAttachment({ attachment });
  else if (attachment.kind !== "file" && attachment.kind !== "workspace_file") openExternalUrl(attachment.item.url);
}
