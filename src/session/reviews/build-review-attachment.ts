import type { ReviewAttachmentComment, ReviewAttachmentContextLine } from "../../protocol/agent-attachments.ts";
import type { CheckoutDiffFile } from "../../protocol/checkout-records.ts";
import type { NumberedDiffLine } from "../../protocol/numbered-diff-rows.ts";
import type { WorkspaceAttachment } from "../composer-attachment.ts";
import { findCommentedFile, findCommentedLine } from "./find-commented-line.ts";
import type { ReviewComment, ReviewDraftComment } from "./review-comment.ts";

/** Lines above and below a commented one that go with it. */
const CONTEXT_RADIUS = 3;

interface Review {
  reviewDraftKey: string;
  cwd: string;
  mode: "uncommitted" | "base";
  baseRef?: string | null | undefined;
  comments: readonly ReviewComment[];
  diffFiles: readonly CheckoutDiffFile[];
}

export type ReviewWorkspaceAttachment = Extract<WorkspaceAttachment, { kind: "review" }>;

/**
 * What an agent gets of the comments whose lines are in the diff, and of the others those that the person wants it to get.
 * Null when there are none.
 */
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
  for (const { seen, ...draft } of drafts) {
    const comment = describeComment(diffFiles, { ...draft, seen });
    if (!comment) continue;
    held.push(draft);
    comments.push(comment);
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

function describeComment(
  diffFiles: readonly CheckoutDiffFile[],
  comment: ReviewComment,
): ReviewAttachmentComment | null {
  const { side, body, seen, lineText: content = "" } = comment;
  const found = findCommentedLine(diffFiles, comment);
  if (found) {
    const { cell, line, hunk } = found;
    const { lineIndex } = line;
    const around = hunk.lines.slice(Math.max(0, lineIndex - CONTEXT_RADIUS), lineIndex + CONTEXT_RADIUS + 1);
    const context = {
      hunkHeader: hunk.hunkHeader,
      targetLine: toContextLines(line)[0]!,
      lines: around.flatMap(toContextLines),
    };
    return { filePath: cell.filePath, side, lineNumber: cell.lineNumber, body, context };
  }
  if (!seen?.isWantedOutdated) return null;
  const filePath = findCommentedFile(diffFiles, comment)?.path ?? seen.filePath;
  const { lineNumber } = seen;
  const [oldLineNumber, newLineNumber] = side === "old" ? [lineNumber, null] : [null, lineNumber];
  // As far as the agent is concerned, it was taken away.
  const targetLine = { type: "remove" as const, oldLineNumber, newLineNumber, content };
  return { filePath, side, lineNumber, body, context: { hunkHeader: "@@", targetLine, lines: [targetLine] } };
}

/** None for the line that heads a hunk. */
function toContextLines({ line, oldLineNumber, newLineNumber }: NumberedDiffLine): ReviewAttachmentContextLine[] {
  const { type, content } = line;
  return type === "header" ? [] : [{ oldLineNumber, newLineNumber, type, content }];
}
