import type { FileReadResult } from "@/client/files/explorer-file";

/** A file read for display. */
export interface ExplorerFile extends Pick<FileReadResult, "path" | "kind" | "size" | "modifiedAt" | "revision"> {
  encoding: "utf-8" | "none";
  /** Of a text. Without its byte order mark, which `hasBom` tells of. */
  content?: string;
  hasBom: boolean;
  /** Bytes of the text are no UTF-8 and stand in `content` as U+FFFD: writing that back would ruin the file. */
  isMalformed: boolean;
  mimeType: string;
}

const BYTE_ORDER_MARK = [0xef, 0xbb, 0xbf];

function decodeText(bytes: Uint8Array): Pick<ExplorerFile, "content" | "isMalformed"> {
  try {
    return { content: new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes), isMalformed: false };
  } catch {
    return { content: new TextDecoder("utf-8", { ignoreBOM: true }).decode(bytes), isMalformed: true };
  }
}

export function explorerFileFromReadResult({ bytes, mime, ...file }: FileReadResult): ExplorerFile {
  const common = { ...file, mimeType: mime };
  if (file.kind !== "text") return { ...common, encoding: "none", hasBom: false, isMalformed: false };
  const hasBom = BYTE_ORDER_MARK.every((byte, index) => bytes[index] === byte);
  return { ...common, encoding: "utf-8", hasBom, ...decodeText(hasBom ? bytes.subarray(3) : bytes) };
}
