import { newId } from "@/base/random";
import type { PickedImage } from "@/device/picked-files";
import type { AttachmentMetadata } from "../attachment-metadata.ts";
import {
  deleteAttachments,
  persistAttachmentFromBlob,
  persistAttachmentFromDataUrl,
  persistAttachmentFromFileUri,
  retainAttachmentForGarbageCollection,
} from "./attachment-store.ts";

/** By then a draft has long taken them over. */
const RETENTION_MS = 60_000;

/**
 * Stores what a person has just picked, in the order given. Nothing refers to these images yet: they are held until the
 * caller has put them into a draft, which it should do at once. When one cannot be stored, none is.
 */
export async function persistImages(images: readonly PickedImage[]): Promise<AttachmentMetadata[]> {
  const results = await Promise.allSettled(images.map(persistImage));
  const stored = results.flatMap((result) => (result.status === "fulfilled" ? result.value : []));
  const failure = results.find((result) => result.status === "rejected");
  if (!failure) return stored;
  void deleteAttachments(stored);
  throw failure.reason;
}

async function persistImage({ source, mimeType, fileName }: PickedImage): Promise<AttachmentMetadata> {
  const id = newId();
  const release = retainAttachmentForGarbageCollection(id);
  const image = { id, ...(mimeType && { mimeType }), fileName: fileName ?? null };
  try {
    if (source.kind === "blob") return await persistAttachmentFromBlob({ ...image, blob: source.blob });
    if (source.kind === "data_url") return await persistAttachmentFromDataUrl({ ...image, dataUrl: source.dataUrl });
    return await persistAttachmentFromFileUri({ ...image, uri: source.uri });
  } finally {
    setTimeout(release, RETENTION_MS);
  }
}
