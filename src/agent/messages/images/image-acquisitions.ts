/*
 * Turns the images of a message into acquisitions, each a key with a `locate` that does the
 * storing or reading only when it is called, and makes the two caches meant to share the results.
 * An image takes two steps: a data URL or a file of the host becomes a stored attachment, and that
 * attachment then becomes a preview with a URL to show. The keys decide what is shared, so
 * whatever may change the value has to be part of its key.
 */
import { getFileNameFromPath } from "@/base/file-names";
import type { DaemonClient } from "@/client/daemon-client";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import {
  persistAttachmentFromDataUrl,
  releaseAttachmentPreviewUrl,
  resolveAttachmentPreviewUrl,
  retainAttachmentForGarbageCollection,
  type persistAttachmentFromBytes,
} from "@/session/attachments/attachment-store";
import { createPreviewAttachmentId } from "@/session/attachments/preview-attachment-id";
import { createAssistantImageAcquisitionCache } from "./acquisition-cache";
import { parseImageDataUrl } from "./image-data-url";
import type { AssistantImageSourceResolution } from "./image-source";

/** What makes a value, and the key under which it is shared. */
export interface Acquisition<Value> {
  key: string;
  locate: () => Promise<Value>;
  /** Calls back when what failed may work after all; gives what ends the wait. */
  onceWorthAnotherTry?: (listener: () => void) => () => void;
}

export type AssistantImageAcquisition = Acquisition<AttachmentMetadata>;

const CAPACITY = 500;

export const attachmentCache = createAssistantImageAcquisitionCache<AttachmentMetadata>({
  capacity: CAPACITY,
  // What the store returns here undoes the retaining, so each hold on an attachment has its own
  // end.
  onRetain: ({ id }) => retainAttachmentForGarbageCollection(id),
});
/**
 * The attachment stays beside its URL because giving the URL back takes both.
 */
interface Preview {
  attachment: AttachmentMetadata;
  url: string;
}

export const previewCache = createAssistantImageAcquisitionCache<Preview>({
  capacity: CAPACITY,
  // Nothing happens when a preview is retained; only the returned function acts, and it gives the
  // URL back.
  onRetain: (preview) => () => releaseAttachmentPreviewUrl(preview),
});

/**
 * An empty id would leave a gap in the key, so a fixed word fills it: "" gives "unknown-server".
 */
const hostOf = (serverId: string) => serverId || "unknown-server";

export function createAssistantImageOccurrenceKey({ agentId, itemId }: { agentId: string; itemId: string }): string {
  return `${agentId}:${itemId}`;
}

interface FileImage {
  /** Null without a connection to the host. */
  port: {
    readFile: DaemonClient["readFile"];
    persist: typeof persistAttachmentFromBytes;
    onceReconnected: (listener: () => void) => () => void;
  } | null;
  resolution: AssistantImageSourceResolution | null;
  serverId: string;
  occurrenceKey: string;
  unavailableMessage: string;
}

/** Reads an image of the host's: once for each place where it is shown, since the file may have changed since. */
export function createAssistantImageFileAcquisition(image: FileImage): AssistantImageAcquisition | null {
  const { port, resolution, serverId, occurrenceKey, unavailableMessage } = image;
  if (resolution?.kind !== "file_rpc") return null;
  const { cwd, path } = resolution;
  // Server "s1", occurrence "a1:m3", folder "/w" and path "x.png" give the key
  // "file:s1:a1:m3:/w:x.png".
  return {
    key: `file:${hostOf(serverId)}:${occurrenceKey}:${cwd}:${path}`,
    onceWorthAnotherTry: port?.onceReconnected,
    async locate() {
      // Without a port nothing is read and `file` is undefined, so the check below rejects with
      // the message for the user.
      const file = await port?.readFile(cwd, path);
      if (!port || file?.kind !== "image") throw new Error(unavailableMessage);
      const { bytes, mime: mimeType, size, modifiedAt } = file;
      const found = file.path || path;
      // The place is part of what the attachment's id is made from, so the same file shown in two
      // messages does not count as the same content.
      const contentKey = `${hostOf(serverId)}:${occurrenceKey}`;
      const content = { mimeType, path: found, size, modifiedAt, contentLength: bytes.byteLength, contentKey };
      const fileName = getFileNameFromPath(found);
      return port.persist({ id: createPreviewAttachmentId(content), bytes, mimeType, fileName });
    },
  };
}

/** Stores an image that stands in the text itself: once, however often it is shown. */
export function createDataImageAcquisition(source: string): AssistantImageAcquisition | null {
  const image = parseImageDataUrl(source);
  if (!image) return null;
  const { mimeType, base64, cacheKey } = image;
  // The length is that of the base64 text, not of the decoded bytes: 3 bytes count as 4 here.
  const id = createPreviewAttachmentId({ mimeType, contentLength: base64.length, contentKey: cacheKey });
  // The parser lets blanks stand before "data:", so they are cut off before the URL is stored.
  return { key: cacheKey, locate: async () => persistAttachmentFromDataUrl({ id, dataUrl: source.trim(), mimeType }) };
}

/**
 * The key is made of fields and not of the object, so two objects that describe the same stored
 * attachment share one preview.
 */
export function createPreviewAcquisition(attachment: AttachmentMetadata): Acquisition<Preview> {
  const { id, storageType, storageKey, mimeType } = attachment;
  return {
    key: [id, storageType, storageKey, mimeType].join(":"),
    locate: async () => ({ attachment, url: await resolveAttachmentPreviewUrl(attachment) }),
  };
}
