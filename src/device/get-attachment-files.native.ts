import { Directory, File, Paths } from "expo-file-system";
import { sourceToBase64, type AttachmentFiles } from "./attachment-files";

const folder = () => new Directory(Paths.cache, "ruvak-native-attachments");

/** By its name: with an update of the app the system may move the app's folders, and stored paths lead nowhere. */
const fileAt = (path: string) => new File(folder(), path.slice(path.lastIndexOf("/") + 1));

function deleteFile(file: File): void {
  if (file.exists) file.delete();
}

const files: AttachmentFiles = {
  storageType: "native-file",
  async write({ id, extension, source }) {
    folder().create({ intermediates: true, idempotent: true });
    const file = new File(folder(), id + extension);
    if (source.kind === "bytes") await file.write(source.bytes);
    else if (source.kind !== "file_uri") await file.write(await sourceToBase64(source), { encoding: "base64" });
    else if (source.uri !== file.uri)
      await new File(source.uri.replace(/^\//, "file:///")).copy(file, { overwrite: true });
    return { storageKey: file.uri.replace("file://", ""), byteSize: file.exists ? file.size : null };
  },
  readBase64: (path) => fileAt(path).base64(),
  createPreviewUrl: async (path) => fileAt(path).uri,
  delete: async (path) => deleteFile(fileAt(path)),
  async deleteAllBut(ids) {
    if (!folder().exists) return;
    for (const entry of folder().list()) {
      // A name that begins with a dot is no image of ours.
      const [id] = entry.name.split(".");
      if (entry instanceof File && id && !ids.has(id)) deleteFile(entry);
    }
  },
};

/** In the app's cache, which the system may empty when the phone is full. */
export const getAttachmentFiles = (): AttachmentFiles => files;
