import { z } from "zod";
import {
  ReviewAttachmentSchema,
  TextAttachmentSchema,
  UploadedFileAttachmentSchema,
} from "../protocol/agent-attachments.ts";
import { PluginAttachmentItemSchema } from "../protocol/plugin-sdk.ts";
import { ForgeChangeRequestItemSchema, ForgeIssueItemSchema } from "../protocol/pull-request-messages.ts";
import { AgentTimelineCursorSchema } from "../protocol/timeline-items.ts";
import { AttachmentMetadataSchema } from "./attachment-metadata.ts";
import { ReviewDraftCommentSchema } from "./reviews/review-comment.ts";

const text = z.string();
const filled = text.min(1);
const line = z.int().positive();

export const PluginResourceComposerAttachmentSchema = z.strictObject({
  kind: z.literal("plugin_resource"),
  pluginId: filled,
  sourceId: filled,
  sourceTitle: filled,
  sourceIcon: filled,
  item: z.strictObject(PluginAttachmentItemSchema.shape),
});

/** Placed by the new-workspace screen's own picker, which takes it away again. */
export const NEW_WORKSPACE_PICKER_ATTACHMENT_OWNER = "new-workspace-picker";

// The schemas below are lazy, which spares most starts the time to build them: they are needed only when the device has
// stored attachments to read.

/** What a person put into a composer. Drafts keep it. */
export const UserComposerAttachmentSchema = z.lazy(() => {
  const issue = z.strictObject(ForgeIssueItemSchema.shape);
  const changeRequest = z.strictObject(ForgeChangeRequestItemSchema.shape);
  return z.discriminatedUnion("kind", [
    z.strictObject({ kind: z.literal("image"), metadata: AttachmentMetadataSchema }),
    z.strictObject({
      kind: z.literal("file"),
      attachment: UploadedFileAttachmentSchema,
      /** The host on which it lies: no other one can read it. */
      serverId: text.optional(),
    }),
    z.strictObject({
      kind: z.literal("workspace_file"),
      path: text,
      selection: z.discriminatedUnion("kind", [
        z.strictObject({ kind: z.literal("whole_file") }),
        z.strictObject({ kind: z.literal("line_range"), startLine: line, endLine: line }),
      ]),
    }),
    z.strictObject({ kind: z.literal("forge_issue"), item: issue }),
    z.strictObject({ kind: z.literal("forge_change_request"), item: changeRequest }),
    z.strictObject({ kind: z.literal("github_issue"), item: issue }),
    z.strictObject({
      kind: z.literal("github_pr"),
      item: changeRequest,
      owner: z.literal(NEW_WORKSPACE_PICKER_ATTACHMENT_OWNER).optional(),
    }),
    PluginResourceComposerAttachmentSchema,
  ]);
});
export type UserComposerAttachment = z.infer<typeof UserComposerAttachmentSchema>;
export type PluginAttachmentItem = z.infer<typeof PluginAttachmentItemSchema>;

const PULL_REQUEST_CONTEXT_KINDS = [
  "forge.change_request_comment",
  "forge.change_request_review",
  "forge.change_request_check",
  "github.pull_request_comment",
  "github.pull_request_review",
  "github.pull_request_check",
] as const;

/** Part of a change request: a comment, a review, a check. */
const ForgeContextAttachmentSchema = z.object({
  kind: z.enum(PULL_REQUEST_CONTEXT_KINDS),
  id: text,
  title: text,
  subtitle: text,
  text,
  url: text,
});
export type ForgeContextAttachment = z.infer<typeof ForgeContextAttachmentSchema>;

/** Brought by another part of the workspace, and held in memory only. */
export const WorkspaceAttachmentSchema = z.lazy(() =>
  z.discriminatedUnion("kind", [
    z.object({
      kind: z.literal("review"),
      attachment: ReviewAttachmentSchema,
      reviewDraftKey: text,
      commentCount: z.int().min(0),
      /** The comments as they were written, for the day when they have to come back. */
      drafts: z.array(ReviewDraftCommentSchema),
    }),
    z.object({
      kind: z.literal("browser_element"),
      attachment: z.object({
        url: text,
        selector: text,
        tag: text,
        text,
        outerHTML: text,
        comment: text.optional(),
        /** The element as the text to send. */
        formatted: text,
        screenshot: AttachmentMetadataSchema.optional(),
      }),
    }),
    z.object({
      kind: z.literal("chat_history"),
      id: text,
      attachment: TextAttachmentSchema,
      source: z.object({
        serverId: text,
        agentId: text,
        boundaryMessageId: text.nullish(),
        boundaryCursor: AgentTimelineCursorSchema.nullish(),
        itemCount: z.number(),
      }),
    }),
    ForgeContextAttachmentSchema,
  ]),
);
export type WorkspaceAttachment = z.infer<typeof WorkspaceAttachmentSchema>;

export const ComposerAttachmentSchema = z.union([UserComposerAttachmentSchema, WorkspaceAttachmentSchema]);
export type ComposerAttachment = z.infer<typeof ComposerAttachmentSchema>;

const WORKSPACE_KINDS: ReadonlySet<ComposerAttachment["kind"]> = new Set<WorkspaceAttachment["kind"]>([
  "review",
  "browser_element",
  "chat_history",
  ...PULL_REQUEST_CONTEXT_KINDS,
]);

export function isWorkspaceAttachment(attachment: ComposerAttachment | undefined): attachment is WorkspaceAttachment {
  return attachment !== undefined && WORKSPACE_KINDS.has(attachment.kind);
}

const pullRequestContextKinds: ReadonlySet<string> = new Set(PULL_REQUEST_CONTEXT_KINDS);

export function isPullRequestContextAttachment(
  attachment: ComposerAttachment | undefined,
): attachment is ForgeContextAttachment {
  return attachment !== undefined && pullRequestContextKinds.has(attachment.kind);
}

/** Without what other parts of the workspace brought. */
export function userAttachmentsOnly(attachments: readonly ComposerAttachment[]): UserComposerAttachment[] {
  return attachments.filter((attachment) => !isWorkspaceAttachment(attachment));
}
