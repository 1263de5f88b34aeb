import type { ReviewAttachmentComment } from "../../../src/protocol/agent-attachments.ts";

/** Where a comment on the changes belongs. */
export function describePlace({ filePath, side, lineNumber }: ReviewAttachmentComment): string {
  return `${filePath}:${lineNumber}${side === "old" ? " (before the change)" : ""}`;
}
