import type { ReviewAttachmentComment, ReviewAttachmentContextLine } from "../../protocol/agent-attachments.ts";
import type { CheckoutDiffFile } from "../../protocol/checkout-records.ts";
import type { NumberedDiffLine } from "../../protocol/numbered-diff-rows.ts";
import type { WorkspaceAttachment } from "../composer-attachment.ts";
import { findCommentedLine } from "./find-commented-line.ts";
import type { ReviewDraftComment } from "./review-comment.ts";

/** Lines above and below a commented one that go with it. */
const CONTEXT_RADIUS = 3;

interface Review {
  reviewDraftKey: string;
  cwd: string;
  mode: "uncommitted" | "base";
  baseRef?: string | null | undefined;
  comments: readonly ReviewDraftComment[];
  diffFiles: readonly CheckoutDiffFile[];
}

export type ReviewWorkspaceAttachment = Extract<WorkspaceAttachment, { kind: "review" }>;

/** What an agent gets of the comments whose lines are in the diff. Null when there are none. */
export function buildReviewAttachmentSnapshot({
  reviewDraftKey,
  cwd,
  mode,
  baseRef,
  comments: drafts,
  diffFiles,
}: Review): ReviewWorkspaceAttachment | null {
  const held: ReviewDraftComment[] = [];
  const comments: ReviewAttachmentComment[] = [];
  for (const draft of drafts) {
    const found = findCommentedLine(diffFiles, draft);
    if (!found) continue;
    const { cell, line, hunk } = found;
    const { lineIndex } = line;
    const around = hunk.lines.slice(Math.max(0, lineIndex - CONTEXT_RADIUS), lineIndex + CONTEXT_RADIUS + 1);
    const { filePath, side, body } = draft;
    const context = {
      hunkHeader: hunk.hunkHeader,
      targetLine: toContextLines(line)[0]!,
      lines: around.flatMap(toContextLines),
    };
    held.push(draft);
    comments.push({ filePath, side, lineNumber: cell.lineNumber, body, context });
  }
  if (comments.length === 0) return null;
  const attachment = {
    type: "review" as const,
    mimeType: "application/ruvak-review" as const,
    cwd,
    mode,
    baseRef: baseRef?.trim() || null,
    comments,
  };
  return { kind: "review", reviewDraftKey, commentCount: comments.length, drafts: held, attachment };
}

/** None for the line that heads a hunk. */
function toContextLines({ line, oldLineNumber, newLineNumber }: NumberedDiffLine): ReviewAttachmentContextLine[] {
  const { type, content } = line;
  return type === "header" ? [] : [{ oldLineNumber, newLineNumber, type, content }];
}
