import { bytesToUtf8 } from "@noble/ciphers/utils.js";

/** The bytes of a binary frame, whatever holds them; nothing for a text. Copies nothing. */
export function asUint8Array(data: unknown): Uint8Array | undefined {
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
  // By name, since a socket's buffers can come from another realm.
  return Object.prototype.toString.call(data) === "[object ArrayBuffer]"
    ? new Uint8Array(data as ArrayBuffer)
    : undefined;
}

/** A frame's text; nothing for what is neither text nor bytes. */
export function decodeMessageData(data: unknown): string | undefined {
  if (typeof data === "string") return data;
  const bytes = asUint8Array(data);
  return bytes && bytesToUtf8(bytes);
}
