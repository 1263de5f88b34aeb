import { concatBytes } from "@noble/ciphers/utils.js";
import { BinaryFrameFamily } from "./binary-frame.ts";

// Layout: family, 1 for the last part or 0, a piece of the text frame's UTF-8 bytes.

/** A piece of a text frame that is too long to go in one, so that others can go in between. */
export interface MessagePart {
  isLast: boolean;
  payload: Uint8Array;
}

export function encodeMessagePart({ isLast, payload }: MessagePart): Uint8Array {
  return concatBytes(Uint8Array.of(BinaryFrameFamily.MessagePart, isLast ? 1 : 0), payload);
}

/** Nothing for any other frame. The payload is a view of the given bytes. */
export function decodeMessagePart(bytes: Uint8Array): MessagePart | undefined {
  if (bytes[0] !== BinaryFrameFamily.MessagePart) return undefined;
  return { isLast: bytes[1] === 1, payload: bytes.subarray(2) };
}
