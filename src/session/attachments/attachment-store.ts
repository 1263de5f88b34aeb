import { fileUriToPath } from "@/base/file-uri";
import { newId } from "@/base/random";
import { parseDataUrl, type AttachmentFiles, type AttachmentSource } from "@/device/attachment-files";
import { getAttachmentFiles } from "@/device/get-attachment-files";
import type { AgentImage } from "@/protocol/agent-attachments";
import type { AttachmentMetadata } from "../attachment-metadata.ts";
import { createAttachmentCollections } from "./attachment-collections.ts";
import { getFileExtensionFromName, getMimeTypeExtension, normalizeMimeType } from "./image-file-type.ts";

interface NewAttachment {
  /** Letters, digits, "-" and "_". */
  id?: string;
  mimeType?: string;
  fileName?: string | null;
}

/**
 * Keeps images on this device, while the rest of the app knows them by their metadata. Images that nothing refers to
 * are deleted now and then. From when an image is stored until a draft or a message refers to it, only a retention
 * saves it: choose its id, retain that, and store it then.
 */
export function createAttachmentStore(openFiles: () => AttachmentFiles) {
  const collections = createAttachmentCollections();

  const persistAttachmentFromBlob = ({ blob, ...attachment }: NewAttachment & { blob: Blob }) =>
    persist(attachment, { kind: "blob", blob });
  const persistAttachmentFromDataUrl = ({ dataUrl, ...attachment }: NewAttachment & { dataUrl: string }) =>
    persist(attachment, { kind: "data_url", dataUrl });
  const persistAttachmentFromBytes = ({ bytes, ...attachment }: NewAttachment & { bytes: Uint8Array }) =>
    persist(attachment, { kind: "bytes", bytes });
  const persistAttachmentFromFileUri = ({ uri, ...attachment }: NewAttachment & { uri: string }) =>
    persist(attachment, { kind: "file_uri", uri });

  const persist = (attachment: NewAttachment, source: AttachmentSource) =>
    collections.save(() => write(attachment, source));

  async function write(given: NewAttachment, source: AttachmentSource): Promise<AttachmentMetadata> {
    const files = openFiles();
    const { id = newId() } = given;
    if (!/^[\w-]+$/.test(id)) throw new Error(`"${id}" cannot be the name of an image's file.`);
    // Elsewhere a picked file is a copy with a name that the system has made up.
    const isPersonsOwnFile = source.kind === "file_uri" && files.storageType === "desktop-file";
    const ownName = isPersonsOwnFile ? fileUriToPath(source.uri).split(/[\\/]/).at(-1) : undefined;
    const namedExtension = getFileExtensionFromName(given.fileName) ?? getFileExtensionFromName(ownName);
    const mimeType = normalizeMimeType(given.mimeType || ownTypeOf(source), namedExtension);
    const extension = namedExtension ?? getMimeTypeExtension(mimeType);
    const stored = await files.write({ id, extension, mimeType, source });
    const fileName = given.fileName ?? (ownName || null);
    return { id, mimeType, storageType: files.storageType, ...stored, fileName, createdAt: Date.now() };
  }

  /** An image can only be read from where it was stored. */
  function filesOf({ storageType }: AttachmentMetadata): AttachmentFiles {
    const files = openFiles();
    if (files.storageType === storageType) return files;
    const [place] = files.storageType.split("-");
    throw new Error(`Unsupported ${place} attachment storage type '${storageType}'.`);
  }

  async function encodeImage(attachment: AttachmentMetadata): Promise<AgentImage[]> {
    try {
      const data = await filesOf(attachment).readBase64(attachment.storageKey);
      return [{ data, mimeType: attachment.mimeType }];
    } catch (error) {
      console.error("[attachments] Failed to encode attachment for send", { attachmentId: attachment.id, error });
      return [];
    }
  }

  /** As agents get them. One that cannot be read is left out, and the message goes without it. */
  async function encodeImages(attachments: readonly AttachmentMetadata[] = []): Promise<AgentImage[] | undefined> {
    const images = (await Promise.all(attachments.map(encodeImage))).flat();
    return images.length > 0 ? images : undefined;
  }

  /** An address for image elements, and for nothing else. Release it when it is no longer shown. */
  async function resolveAttachmentPreviewUrl(attachment: AttachmentMetadata): Promise<string> {
    return filesOf(attachment).createPreviewUrl(attachment.storageKey, attachment.mimeType);
  }

  function releaseAttachmentPreviewUrl({ attachment, url }: { attachment: AttachmentMetadata; url: string }): void {
    filesOf(attachment).releasePreviewUrl?.(url);
  }

  async function deleteAttachment(attachment: AttachmentMetadata): Promise<void> {
    try {
      await filesOf(attachment).delete(attachment.storageKey);
    } catch (error) {
      console.warn("[attachments] Failed to delete attachment", { attachmentId: attachment.id, error });
    }
  }

  async function deleteAttachments(attachments: readonly AttachmentMetadata[] = []): Promise<void> {
    await Promise.all(attachments.map(deleteAttachment));
  }

  /** Deletes the images that are neither among these nor retained. */
  const garbageCollectAttachments = ({ referencedIds }: { referencedIds: ReadonlySet<string> }) =>
    collections.collect(referencedIds, (ids) => openFiles().deleteAllBut(ids));

  return {
    persistAttachmentFromBlob,
    persistAttachmentFromDataUrl,
    persistAttachmentFromBytes,
    persistAttachmentFromFileUri,
    encodeImages,
    resolveAttachmentPreviewUrl,
    releaseAttachmentPreviewUrl,
    deleteAttachments,
    retainAttachmentForGarbageCollection: collections.retain,
    collectRetainedAttachmentIds: collections.getRetainedIds,
    garbageCollectAttachments,
  };
}

function ownTypeOf(source: AttachmentSource): string | undefined {
  if (source.kind === "data_url") return parseDataUrl(source.dataUrl).mimeType;
  return source.kind === "blob" ? source.blob.type : undefined;
}

/** The instance that the app uses. */
export const {
  persistAttachmentFromBlob,
  persistAttachmentFromDataUrl,
  persistAttachmentFromBytes,
  persistAttachmentFromFileUri,
  encodeImages,
  resolveAttachmentPreviewUrl,
  releaseAttachmentPreviewUrl,
  deleteAttachments,
  retainAttachmentForGarbageCollection,
  collectRetainedAttachmentIds,
  garbageCollectAttachments,
} = createAttachmentStore(getAttachmentFiles);
