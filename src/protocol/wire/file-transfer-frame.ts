import { bytesToUtf8, concatBytes, utf8ToBytes } from "@noble/ciphers/utils.js";
import { z } from "zod";
import { BinaryFrameFamily, decodeJson } from "./binary-frame.ts";

// Layout: family, opcode, the length of the request id in two bytes (big-endian), the request id, the content.

export const FileTransferOpcode = { FileBegin: 1, FileChunk: 2, FileEnd: 3 } as const;

export const FileTransferMetadataSchema = z.object({
  mime: z.string(),
  /** How many bytes follow in chunks. */
  size: z.int().min(0),
  /** "binary", or "utf-8" for a text. */
  encoding: z.string(),
  modifiedAt: z.string(),
  /** Downloads: the daemon's version tag. */
  revision: z.string().optional(),
  /** Uploads: the name of the file. */
  fileName: z.string().optional(),
});
export type FileTransferMetadata = z.infer<typeof FileTransferMetadataSchema>;

/** A step of a file's way, tagged with the request that it belongs to. */
export type FileTransferFrame =
  | { opcode: typeof FileTransferOpcode.FileBegin; requestId: string; metadata: FileTransferMetadata }
  | { opcode: typeof FileTransferOpcode.FileChunk; requestId: string; payload: Uint8Array }
  | { opcode: typeof FileTransferOpcode.FileEnd; requestId: string };

export function encodeFileTransferFrame(frame: FileTransferFrame): Uint8Array {
  const requestId = utf8ToBytes(frame.requestId);
  const head = Uint8Array.of(BinaryFrameFamily.File, frame.opcode, requestId.length >> 8, requestId.length);
  return concatBytes(head, requestId, encodeContent(frame));
}

function encodeContent(frame: FileTransferFrame): Uint8Array {
  if ("metadata" in frame) return utf8ToBytes(JSON.stringify(frame.metadata));
  return "payload" in frame ? frame.payload : new Uint8Array();
}

/** Nothing for any other frame, or a broken one. The payload is a view of the given bytes. */
export function decodeFileTransferFrame(bytes: Uint8Array): FileTransferFrame | undefined {
  const [family, opcode, high = 0, low = 0] = bytes;
  const contentStart = 4 + high * 256 + low;
  if (family !== BinaryFrameFamily.File || bytes.length < contentStart) return undefined;
  const requestId = bytesToUtf8(bytes.subarray(4, contentStart));
  const content = bytes.subarray(contentStart);
  if (opcode === FileTransferOpcode.FileChunk) return { opcode, requestId, payload: content };
  if (opcode === FileTransferOpcode.FileEnd) return { opcode, requestId };
  const metadata = opcode === FileTransferOpcode.FileBegin && decodeJson(FileTransferMetadataSchema, content);
  return metadata ? { opcode: FileTransferOpcode.FileBegin, requestId, metadata } : undefined;
}
