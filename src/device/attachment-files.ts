import { fromByteArray } from "base64-js";

export const ATTACHMENT_STORAGE_TYPES = ["web-indexeddb", "desktop-file", "native-file"] as const;

/** What a new file is made from. */
export type AttachmentSource =
  | { kind: "blob"; blob: Blob }
  | { kind: "data_url"; dataUrl: string }
  | { kind: "bytes"; bytes: Uint8Array }
  | { kind: "file_uri"; uri: string };

export interface NewAttachmentFile {
  /** Letters, digits, "-" and "_". A file of the same id is replaced. */
  id: string;
  /** With its dot. */
  extension: string;
  mimeType: string;
  source: AttachmentSource;
}

/** Where this device keeps the images of messages and drafts. */
export interface AttachmentFiles {
  storageType: (typeof ATTACHMENT_STORAGE_TYPES)[number];
  /** The key leads back to the file. The size is null where it cannot be told. */
  write: (file: NewAttachmentFile) => Promise<{ storageKey: string; byteSize: number | null }>;
  readBase64: (storageKey: string) => Promise<string>;
  /**
   * An address for an image element, and for nothing else: shown as a page, a drawing from outside could run scripts in
   * the app's name.
   */
  createPreviewUrl: (storageKey: string, mimeType: string) => Promise<string>;
  /** There where an address holds memory until then. */
  releasePreviewUrl?: (url: string) => void;
  /** A file that is gone already is no failure. */
  delete: (storageKey: string) => Promise<void>;
  deleteAllBut: (ids: ReadonlySet<string>) => Promise<void>;
}

export function parseDataUrl(dataUrl: string): { mimeType: string; base64: string } {
  const [, mimeType, base64] = /^\s*data:([^;,]*)[^,]*;base64,([^]*)$/i.exec(dataUrl) ?? [];
  if (mimeType === undefined || base64 === undefined) throw new Error("This image is not written in base64.");
  return { mimeType, base64: base64.trim() };
}

/** By way of a reader, since blobs on phones cannot give their bytes themselves. */
export function blobToBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve((reader.result as string).split(",")[1] ?? ""));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("The image could not be read.")));
    reader.readAsDataURL(blob);
  });
}

/** For all but files, which are copied. */
export async function sourceToBase64(source: Exclude<AttachmentSource, { kind: "file_uri" }>): Promise<string> {
  if (source.kind === "bytes") return fromByteArray(source.bytes);
  return source.kind === "blob" ? blobToBase64(source.blob) : parseDataUrl(source.dataUrl).base64;
}
