import { bytesToUtf8 } from "@noble/ciphers/utils.js";
import type { z } from "zod";

/** The first byte of a binary frame. JSON begins with none of them: any other binary frame is read as a text. */
export const BinaryFrameFamily = { File: 1, Terminal: 2, MessagePart: 3 } as const;

/** Nothing for bytes that don't hold such a record as JSON. */
export function decodeJson<Schema extends z.ZodType>(schema: Schema, bytes: Uint8Array): z.infer<Schema> | undefined {
  try {
    return schema.safeParse(JSON.parse(bytesToUtf8(bytes))).data;
  } catch {
    return undefined;
  }
}
