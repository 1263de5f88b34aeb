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

/** Of the keys under which they lie there. */
export const unsavedTextPrefix = "@ruvak:unsaved-text:";

/** With the tab in which it was typed, and the file as that names it. */
export const KeptTextSchema = UnsavedTextSchema.extend({
  place: z.object({ workspaceId: z.string(), tabId: z.string(), cwd: z.string(), path: z.string() }).optional(),
});
export type KeptText = z.infer<typeof KeptTextSchema>;
