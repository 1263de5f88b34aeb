import type { AgentAttachment, ReviewAttachmentComment } from "./agent-attachments.ts";

/** Where in the changes a comment stands. */
export function describeCommentPlace({ filePath, side, lineNumber }: ReviewAttachmentComment): string {
  return `${filePath}:${lineNumber}${side === "old" ? " (before the change)" : ""}`;
}

/**
 * A message's text with the comments on lines that came beside it. Hosts write it into the conversation, since other
 * devices get nothing else of what was attached. What the text has already is not added again.
 */
export function withComments(text: string, attachments: readonly AgentAttachment[] = []): string {
  const comments = attachments.flatMap((attached) => (attached.type === "review" ? attached.comments : []));
  const told = comments.map((comment) => `${describeCommentPlace(comment)}\n${comment.body}`);
  return [text, ...told.filter((part) => !text.includes(part))].filter(Boolean).join("\n\n");
}
