import { utf8ToBytes } from "@noble/ciphers/utils.js";
import { toByteArray } from "base64-js";
import type { ExplorerFile } from "../../protocol/file-messages.ts";

export interface FileReadResult extends Pick<ExplorerFile, "path" | "kind" | "size" | "modifiedAt" | "revision"> {
  bytes: Uint8Array;
  mime: string;
}

/** A file that came as a text in the answer, from a daemon that sends no binary frames. */
export function legacyExplorerFileToBytes({ encoding, content, mimeType, ...file }: ExplorerFile): FileReadResult {
  return { ...file, bytes: decodeContent(encoding, content ?? ""), mime: mimeType ?? "application/octet-stream" };
}

function decodeContent(encoding: ExplorerFile["encoding"], content: string): Uint8Array {
  if (encoding === "base64") return toByteArray(content);
  return encoding === "utf-8" ? utf8ToBytes(content) : new Uint8Array();
}

export function binaryFileKind(mime: string, encoding: string): ExplorerFile["kind"] {
  if (mime.startsWith("image/")) return "image";
  const isText = encoding === "utf-8" || mime.startsWith("text/") || mime === "application/json";
  return isText ? "text" : "binary";
}
