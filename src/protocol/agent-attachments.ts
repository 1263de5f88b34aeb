/*
 * Describes, as Zod schemas, what can be attached to a message for an agent, and derives the types
 * from them. The `type` field picks the schema in the union, and the list schema parses each entry
 * on its own so that one bad entry costs only itself. The derived types describe the parsed
 * values, with defaults filled in and transforms done.
 */
import { z } from "zod";

/**
 * Whole numbers from 1 up: 0 and 1.5 both fail, and with them the attachment.
 */
const changeNumber = z.int().min(1);
const lineNumber = z.int().min(1);

export const GitHubPrAttachmentSchema = z.object({
  type: z.literal("github_pr"),
  mimeType: z.literal("application/github-pr"),
  number: changeNumber,
  title: z.string(),
  url: z.string(),
  body: z.string().nullish(),
  baseRefName: z.string().nullish(),
  headRefName: z.string().nullish(),
});

/**
 * Without a forge the result says "github", so readers always find a string. projectPath may be
 * missing but not null, unlike body and the ref names: a null there fails the whole attachment.
 */
export const ForgeChangeRequestAttachmentSchema = z.object({
  type: z.literal("forge_change_request"),
  mimeType: z.literal("application/ruvak-forge-change-request"),
  forge: z.string().default("github"),
  number: changeNumber,
  title: z.string(),
  url: z.string(),
  body: z.string().nullish(),
  projectPath: z.string().optional(),
  baseRefName: z.string().nullish(),
  headRefName: z.string().nullish(),
});

export const GitHubIssueAttachmentSchema = z.object({
  type: z.literal("github_issue"),
  mimeType: z.literal("application/github-issue"),
  number: changeNumber,
  title: z.string(),
  url: z.string(),
  body: z.string().nullish(),
});

export const ForgeIssueAttachmentSchema = z.object({
  type: z.literal("forge_issue"),
  mimeType: z.literal("application/ruvak-forge-issue"),
  forge: z.string().default("github"),
  number: changeNumber,
  title: z.string(),
  url: z.string(),
  body: z.string().nullish(),
  projectPath: z.string().optional(),
});

/** The resource outside, such as a ticket, that a text was taken from. */
export const ExternalResourceAttachmentMetadataSchema = z.object({
  provider: z.string(),
  providerLabel: z.string(),
  resourceType: z.string(),
  id: z.string(),
  /** For people, such as an issue key. */
  identifier: z.string(),
  title: z.string(),
  url: z.string(),
});

/**
 * An unknown contextKind, say "notes", becomes undefined while title and text are kept. An enum
 * would fail the whole attachment instead, and the list below would drop it.
 */
export const TextAttachmentSchema = z.object({
  type: z.literal("text"),
  mimeType: z.literal("text/plain"),
  /** "chat_history": an earlier conversation, handed to the agent. Any other kind is left out. */
  contextKind: z
    .string()
    .transform((kind) => (kind === "chat_history" ? kind : undefined))
    .optional(),
  title: z.string().nullish(),
  text: z.string(),
  externalResource: ExternalResourceAttachmentMetadataSchema.optional(),
});
export type TextAttachment = z.infer<typeof TextAttachmentSchema>;

/**
 * Either number can be null, since an added line has no place in the old file and a removed one
 * none in the new. The schema does not tie the nulls to the type.
 */
export const ReviewAttachmentContextLineSchema = z.object({
  oldLineNumber: lineNumber.nullable(),
  newLineNumber: lineNumber.nullable(),
  type: z.enum(["add", "remove", "context"]),
  content: z.string(),
});
export type ReviewAttachmentContextLine = z.infer<typeof ReviewAttachmentContextLineSchema>;

/**
 * Here lineNumber cannot be null: side says which version of the file it counts in.
 */
export const ReviewAttachmentCommentSchema = z.object({
  filePath: z.string(),
  side: z.enum(["old", "new"]),
  lineNumber,
  body: z.string(),
  context: z.object({
    hunkHeader: z.string(),
    targetLine: ReviewAttachmentContextLineSchema,
    lines: z.array(ReviewAttachmentContextLineSchema),
  }),
});
export type ReviewAttachmentComment = z.infer<typeof ReviewAttachmentCommentSchema>;

export const ReviewAttachmentSchema = z.object({
  type: z.literal("review"),
  mimeType: z.literal("application/ruvak-review"),
  cwd: z.string(),
  mode: z.enum(["uncommitted", "base"]),
  baseRef: z.string().nullish(),
  comments: z.array(ReviewAttachmentCommentSchema),
});
export type ReviewAttachment = z.infer<typeof ReviewAttachmentSchema>;

/**
 * The one attachment whose mimeType can be any string, so it is told apart by its type alone. An
 * empty file, with size 0, is valid.
 */
export const UploadedFileAttachmentSchema = z.object({
  type: z.literal("uploaded_file"),
  id: z.string(),
  fileName: z.string(),
  mimeType: z.string(),
  size: z.int().min(0),
  /** Where the file lies on the host. */
  path: z.string(),
});
export type UploadedFileAttachment = z.infer<typeof UploadedFileAttachmentSchema>;

/** What a message to an agent carries beside its text and images. */
export const AgentAttachmentSchema = z.discriminatedUnion("type", [
  GitHubPrAttachmentSchema,
  ForgeChangeRequestAttachmentSchema,
  GitHubIssueAttachmentSchema,
  ForgeIssueAttachmentSchema,
  TextAttachmentSchema,
  ReviewAttachmentSchema,
  UploadedFileAttachmentSchema,
]);
export type AgentAttachment = z.infer<typeof AgentAttachmentSchema>;

/** Takes any value: what is no valid attachment is left out, so that it cannot hold back the message. */
export const AgentAttachmentListSchema = z.custom<z.input<typeof AgentAttachmentSchema>[]>().transform((value) => {
  // z.custom without a check lets everything through, and its type parameter serves only the
  // compiler. Null, undefined or a plain object therefore arrive here and give an empty list.
  if (!Array.isArray(value)) return [];
  return value.flatMap((entry): AgentAttachment[] => {
    // Of three entries where the second has number 0, the first and third remain, in their order
    // and without an error. What is kept is the parsed data, not the entry as it came.
    const attachment = AgentAttachmentSchema.safeParse(entry);
    return attachment.success ? [attachment.data] : [];
  });
});

/**
 * Not part of the union above: an image has no type field, so one put into the attachment list
 * would be dropped.
 */
export const AgentImageSchema = z.object({
  /** The bytes in base64. */
  data: z.string(),
  mimeType: z.string(),
});
export type AgentImage = z.infer<typeof AgentImageSchema>;
