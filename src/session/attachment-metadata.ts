import { z } from "zod";
import { ATTACHMENT_STORAGE_TYPES } from "../device/attachment-files.ts";

/** An image kept on this device; the bytes lie in the store that `storageType` names. */
export const AttachmentMetadataSchema = z.strictObject({
  id: z.string(),
  mimeType: z.string(),
  storageType: z.enum(ATTACHMENT_STORAGE_TYPES),
  storageKey: z.string(),
  fileName: z.string().nullish(),
  byteSize: z.number().nullish(),
  createdAt: z.number(),
});
export type AttachmentMetadata = z.infer<typeof AttachmentMetadataSchema>;
