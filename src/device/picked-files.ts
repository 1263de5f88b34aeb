import type { AttachmentSource } from "./attachment-files";
import { getMimeTypeFromPath } from "./file-type";

/** An image that a person has picked, pasted or dropped, and that the app does not keep yet. */
export interface PickedImage {
  source: Exclude<AttachmentSource, { kind: "bytes" }>;
  mimeType?: string | undefined;
  fileName?: string | null | undefined;
}

/** A file that a person has picked or dropped. */
export interface SelectedFile {
  fileName: string;
  mimeType: string;
  /** In bytes, where that can be told without reading the file. */
  size?: number | undefined;
  /** Reads the whole file into memory, each time. */
  readBytes: () => Promise<Uint8Array>;
}

/** For a file that a browser has handed over. */
export function selectWebFile(file: File): SelectedFile {
  return {
    fileName: file.name,
    mimeType: file.type || getMimeTypeFromPath(file.name),
    size: file.size,
    readBytes: async () => new Uint8Array(await new Response(file).arrayBuffer()),
  };
}
