import { z } from "zod";

/** A comment on a line of a diff that no agent has got yet. */
export const ReviewDraftCommentSchema = z.strictObject({
  id: z.string(),
  filePath: z.string(),
  side: z.enum(["old", "new"]),
  /** On that side, when the comment was written. */
  lineNumber: z.int().min(1),
  /** What the line said then: its number changes with all that is written above. */
  lineText: z.string().optional(),
  body: z.string(),
  createdAt: z.iso.datetime({ offset: true }),
  updatedAt: z.iso.datetime({ offset: true }),
});
export type ReviewDraftComment = z.infer<typeof ReviewDraftCommentSchema>;

/** By which a line is found again. */
export type CommentedLine = Pick<ReviewDraftComment, "filePath" | "side" | "lineNumber" | "lineText">;
