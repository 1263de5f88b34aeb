/*
 * Takes one attachment out by its position and gives a new list; the one passed in stays as it
 * was.
 */
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import type { UserComposerAttachment } from "@/session/composer-attachment";

/** An image that is taken out is deleted from this device. */
export function removeComposerAttachmentAtIndex({
  attachments,
  index,
  deleteAttachments,
}: {
  attachments: readonly UserComposerAttachment[];
  index: number;
  deleteAttachments: (images: AttachmentMetadata[]) => Promise<void>;
}): UserComposerAttachment[] {
  const removed = attachments[index];
  // Not awaited, so the shorter list is there at once. An index outside the list deletes nothing.
  if (removed?.kind === "image") void deleteAttachments([removed.metadata]);
  return attachments.filter((_, place) => place !== index);
}
