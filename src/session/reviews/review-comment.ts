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

/** Where a commented line was seen last. */
export const SeenLineSchema = z.object({
  filePath: z.string(),
  /** Where the file was renamed. It may get a third name. */
  oldFilePath: z.string().optional(),
  /** What a new file said: it is known by that when it gets another name. */
  newFileMark: z.string().optional(),
  lineNumber: z.int().min(1),
  /** Which an agent's work does not change until it is committed. Null for a line that was added. */
  oldLineNumber: z.int().min(1).nullish(),
  /** The lines above it on its side, the closest first, and those below: many lines of a file say the same. */
  above: z.array(z.string()),
  below: z.array(z.string()),
  /** No other line said the same. */
  isOnlyOne: z.boolean().optional(),
  /** The diff that showed it no longer does. */
  isGone: z.boolean().optional(),
  /** The person wants an agent to get the comment, though the line is no longer there. */
  isWantedOutdated: z.boolean().optional(),
});
export type SeenLine = z.infer<typeof SeenLineSchema>;

/** What it takes to find a line again. */
export type CommentedLine = Pick<ReviewDraftComment, "filePath" | "side" | "lineNumber" | "lineText"> & {
  seen?: SeenLine | undefined;
};

export type ReviewComment = ReviewDraftComment & Pick<CommentedLine, "seen">;
