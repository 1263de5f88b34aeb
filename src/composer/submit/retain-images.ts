import { retainAttachmentForGarbageCollection } from "@/session/attachments/attachment-store";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { splitComposerAttachmentsForSubmit } from "@/session/sending/sent-attachments";

/** Keeps the images of a message while no list holds them. Gives back what lets go of them. */
export function retainImages(attachments: readonly ComposerAttachment[]): () => void {
  const { images } = splitComposerAttachmentsForSubmit(attachments);
  const releases = images.map(({ id }) => retainAttachmentForGarbageCollection(id));
  return () => {
    for (const release of releases) release();
  };
}
