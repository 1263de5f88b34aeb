import { sourceToBase64, type AttachmentFiles } from "../../src/device/attachment-files.ts";

/** Images in memory, in base64 by their storage keys. */
export function createMemoryAttachmentFiles(
  storageType: AttachmentFiles["storageType"] = "native-file",
): AttachmentFiles & { held: Map<string, string> } {
  const held = new Map<string, string>();
  const readBase64 = async (storageKey: string) => {
    const image = held.get(storageKey);
    if (image === undefined) throw new Error("The image is gone.");
    return image;
  };
  return {
    held,
    storageType,
    async write({ id, extension, source }) {
      const storageKey = id + extension;
      held.set(storageKey, source.kind === "file_uri" ? source.uri : await sourceToBase64(source));
      return { storageKey, byteSize: 1 };
    },
    readBase64,
    createPreviewUrl: async (storageKey, mimeType) => `data:${mimeType};base64,${await readBase64(storageKey)}`,
    delete: async (storageKey) => void held.delete(storageKey),
    async deleteAllBut(ids) {
      for (const storageKey of held.keys()) if (!ids.has(storageKey.split(".")[0]!)) held.delete(storageKey);
    },
  };
}
