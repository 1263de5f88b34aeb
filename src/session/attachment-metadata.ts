import { z } from "zod";

/** An image kept on this device; the bytes lie in the store that `storageType` names. */
export const AttachmentMetadataSchema = z.strictObject({
  id: z.string(),
  mimeType: z.string(),
  storageType: z.enum(["web-indexeddb", "desktop-file", "native-file"]),
  storageKey: z.string(),
  fileName: z.string().nullish(),
  byteSize: z.number().nullish(),
  createdAt: z.number(),
});
export type AttachmentMetadata = z.infer<typeof AttachmentMetadataSchema>;
