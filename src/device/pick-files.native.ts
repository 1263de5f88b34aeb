import { File } from "expo-file-system";
import { getMimeTypeFromPath } from "./file-type";
import type { SelectedFile } from "./picked-files";

/** Has the person choose files. Null when they think better of it. */
export async function pickFiles(): Promise<SelectedFile[] | null> {
  const { result } = await File.pickFileAsync({ multipleFiles: true });
  return (
    result?.map((file) => ({
      fileName: file.name,
      mimeType: file.type || getMimeTypeFromPath(file.name),
      size: file.size,
      readBytes: () => file.bytes(),
    })) ?? null
  );
}
