/*
 * Keeps attachment images as blobs in IndexedDB, where the attachment's id is also the storage
 * key. Each kind of source becomes a blob before it is stored. Reading and previewing share one
 * lookup, which rejects when the id has no entry.
 */
import { toByteArray } from "base64-js";
import { createStore, del, delMany, get, keys, set } from "idb-keyval";
import { blobToBase64, parseDataUrl, type AttachmentFiles, type AttachmentSource } from "./attachment-files";

/** By their ids. */
const files = createStore("ruvak-attachments", "files");

async function readFile(id: string): Promise<Blob> {
  const file = await get<Blob>(id, files);
  if (!file) throw new Error("This browser no longer has the image.");
  return file;
}

async function toBlob(source: AttachmentSource): Promise<Blob> {
  if (source.kind === "blob") return source.blob;
  if (source.kind === "file_uri") return (await fetch(source.uri)).blob();
  const bytes = source.kind === "bytes" ? source.bytes : toByteArray(parseDataUrl(source.dataUrl).base64);
  return new Blob([new Uint8Array(bytes)]);
}

/** In the browser's own storage, which holds them as they are. */
export const browserAttachmentFiles: AttachmentFiles = {
  storageType: "web-indexeddb",
  async write({ id, mimeType, source }) {
    const blob = await toBlob(source);
    // The slice covers the whole blob and only gives it its type. Blobs made from bytes or a data
    // address have none, and createPreviewUrl relies on the stored type, as it takes no other.
    await set(id, blob.slice(0, blob.size, mimeType), files);
    return { storageKey: id, byteSize: blob.size };
  },
  readBase64: async (id) => blobToBase64(await readFile(id)),
  createPreviewUrl: async (id) => URL.createObjectURL(await readFile(id)),
  releasePreviewUrl: (url) => URL.revokeObjectURL(url),
  delete: (id) => del(id, files),
  async deleteAllBut(ids) {
    const stored = await keys<string>(files);
    await delMany(
      stored.filter((id) => !ids.has(id)),
      files,
    );
  },
};
