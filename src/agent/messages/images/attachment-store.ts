/*
 * Keeps image addresses in a map by id and hands out metadata that leads back to them. A second
 * map counts the retentions of each id; when the last one ends, the address is dropped and
 * resolving it fails. Storing an image starts no retention.
 */
import { fromByteArray } from "base64-js";
import { isWeb } from "@/device/platform";
import type { AttachmentMetadata } from "@/session/attachment-metadata";

interface Image {
  id: string;
  mimeType: string;
  fileName?: string | null;
}

/** The images that messages show, as addresses. They live in memory, for as long as somebody retains them. */
const images = new Map<string, string>();
const retained = new Map<string, number>();

function keep({ id, mimeType, fileName }: Image, url: string): AttachmentMetadata {
  // Storing an id again replaces its address and leaves its count as it is.
  images.set(id, url);
  const storageType = isWeb ? "web-indexeddb" : "native-file";
  return { id, mimeType, storageType, storageKey: id, fileName, createdAt: Date.now() };
}

export async function persistAttachmentFromBytes({
  bytes,
  ...image
}: Image & { bytes: Uint8Array }): Promise<AttachmentMetadata> {
  return keep(image, `data:${image.mimeType};base64,${fromByteArray(bytes)}`);
}

export async function persistAttachmentFromDataUrl({
  dataUrl,
  ...image
}: Image & { dataUrl: string }): Promise<AttachmentMetadata> {
  return keep(image, dataUrl);
}

export async function resolveAttachmentPreviewUrl({ id }: Pick<AttachmentMetadata, "id">): Promise<string> {
  const url = images.get(id);
  if (!url) throw new Error("The image is no longer stored.");
  return url;
}

/** Gives what ends this one retention. */
export function retainAttachmentForGarbageCollection(id: string): () => void {
  retained.set(id, (retained.get(id) ?? 0) + 1);
  let isHeld = true;
  return () => {
    // A repeated call must not use up somebody else's retention.
    if (!isHeld) return;
    isHeld = false;
    const others = retained.get(id)! - 1;
    retained.set(id, others);
    // With two holders the first release leaves 1 and keeps the image; the second leaves 0 and
    // drops it.
    if (others > 0) return;
    retained.delete(id);
    images.delete(id);
  };
}
