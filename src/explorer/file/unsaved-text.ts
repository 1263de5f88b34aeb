import { z } from "zod";
import { FileVersionSchema } from "@/protocol/file-messages";

const [readyVersion] = FileVersionSchema.options;

/** A text that its host has not confirmed yet, as it lies on the device. */
export const UnsavedTextSchema = z.object({
  /** Without the byte order mark. */
  content: z.string(),
  hasBom: z.boolean(),
  /** On which it was typed. */
  version: readyVersion,
  /** The mark of the text that the host held there. */
  basis: z.string(),
  /** The marks of those that may have reached the host since, and over which version each was to be written. */
  sent: z.array(z.object({ mark: z.string(), expected: readyVersion })),
});
export type UnsavedText = z.infer<typeof UnsavedTextSchema>;
