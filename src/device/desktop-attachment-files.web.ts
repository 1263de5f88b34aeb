/*
 * Keeps attachment images by sending commands to the desktop shell, with the path it answers as
 * the storage key. Contents cross the bridge as base64, but a source with a file address is copied
 * by its path. Answers that are used are parsed first, since the bridge passes them on unchecked.
 */
import { toByteArray } from "base64-js";
import { z } from "zod";
import { fileUriToPath } from "@/base/file-uri";
import { sourceToBase64, type AttachmentFiles } from "./attachment-files";
import { invokeDesktopCommand } from "./desktop-bridge";

const StoredFileSchema = z.object({ path: z.string(), byteSize: z.number().nullable() });

const readBase64 = async (path: string) =>
  z.string().parse(await invokeDesktopCommand("read_attachment_file", { path }));

/** In a folder of the desktop shell's, which does the work. */
export const desktopAttachmentFiles: AttachmentFiles = {
  storageType: "desktop-file",
  async write({ id, extension, source }) {
    const answer =
      source.kind === "file_uri"
        ? await invokeDesktopCommand("copy_attachment_file", { id, extension, sourcePath: fileUriToPath(source.uri) })
        : await invokeDesktopCommand("write_attachment_file", { id, extension, base64: await sourceToBase64(source) });
    const { path, byteSize } = StoredFileSchema.parse(answer);
    return { storageKey: path, byteSize };
  },
  readBase64,
  async createPreviewUrl(path, mimeType) {
    // The decoded copy stays in the page's memory until releasePreviewUrl is called with this
    // address.
    return URL.createObjectURL(new Blob([new Uint8Array(toByteArray(await readBase64(path)))], { type: mimeType }));
  },
  releasePreviewUrl: (url) => URL.revokeObjectURL(url),
  async delete(path) {
    await invokeDesktopCommand("delete_attachment_file", { path });
  },
  async deleteAllBut(ids) {
    // These are attachment ids, not the paths that delete takes.
    await invokeDesktopCommand("delete_other_attachment_files", { ids: [...ids] });
  },
};
