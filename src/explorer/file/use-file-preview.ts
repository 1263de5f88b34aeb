import { useEffect, useState, useSyncExternalStore } from "react";
import { getFileNameFromPath } from "@/base/file-names";
import type { FileReadResult } from "@/client/files/explorer-file";
import { explorerFileFromReadResult } from "@/panels/workspace-files/explorer-file";
import {
  persistAttachmentFromBytes,
  retainAttachmentForGarbageCollection,
} from "@/session/attachments/attachment-store";
import { createPreviewAttachmentId } from "@/session/attachments/preview-attachment-id";
import {
  FilePreviewLifecycleModel,
  type FilePanePreview,
  type FilePreviewLifecycleSnapshot,
} from "./file-preview-lifecycle-model";
import type { LiveFileSnapshot } from "./live-file-model";

/**
 * Prepares files to be drawn. No draft or message refers to an image on screen, so it is retained for as long as it is
 * shown.
 */
class FilePreparation {
  readonly #serverId: string;
  /** Of the image on screen. */
  #release: (() => void) | null = null;
  #latest: object | null = null;

  constructor(serverId: string) {
    this.#serverId = serverId;
  }

  readonly prepare = async (read: FileReadResult): Promise<FilePanePreview> => {
    const file = explorerFileFromReadResult(read);
    if (read.kind !== "image") return { file, imageAttachment: null };
    const { bytes, mime: mimeType, path, size, modifiedAt, revision = "" } = read;
    const contentKey = `${this.#serverId}:${revision}`;
    const id = createPreviewAttachmentId({
      mimeType,
      path,
      size,
      modifiedAt,
      contentLength: bytes.byteLength,
      contentKey,
    });
    this.#latest = read;
    const release = retainAttachmentForGarbageCollection(id);
    try {
      const fileName = getFileNameFromPath(path);
      return { file, imageAttachment: await persistAttachmentFromBytes({ id, bytes, mimeType, fileName }) };
    } finally {
      if (this.#latest === read) {
        this.#release?.();
        this.#release = release;
      } else release();
    }
  };

  readonly end = (): void => {
    this.#latest = null;
    this.#release?.();
  };
}

/** What there is to draw of a file that is followed. For one file only: give the component its key. */
export function useFilePreview(serverId: string, liveFile: LiveFileSnapshot): FilePreviewLifecycleSnapshot {
  const [preparation] = useState(() => new FilePreparation(serverId));
  const [model] = useState(() => new FilePreviewLifecycleModel(preparation.prepare));
  useEffect(() => model.setSource(liveFile), [model, liveFile]);
  useEffect(() => preparation.end, [preparation]);
  return useSyncExternalStore(model.subscribe, model.getSnapshot);
}
