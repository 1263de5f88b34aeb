import { isPullRequestContextAttachment, type WorkspaceAttachment } from "../composer-attachment.ts";

/** Knows an attachment again, in whichever place it is held. */
export function getAttachmentKey(attachment: WorkspaceAttachment): string {
  const contextKey = getContextAttachmentKey(attachment);
  if (contextKey !== undefined) return contextKey;
  if (attachment.kind === "browser_element") {
    const { url, selector, tag, text, outerHTML: html, comment = null } = attachment.attachment;
    return JSON.stringify({ type: "browser_element", url, selector, tag, text, html, comment });
  }
  if (attachment.kind !== "review") return JSON.stringify(attachment);
  const { reviewDraftKey } = attachment;
  const { cwd, mode, baseRef = null } = attachment.attachment;
  // Without the lines around each comment, which change with the file.
  const comments = attachment.attachment.comments.map(({ filePath, side, lineNumber, body }) => ({
    filePath,
    side,
    lineNumber,
    body,
  }));
  return JSON.stringify({ type: "review", cwd, mode, baseRef, reviewDraftKey, comments });
}

/** Of those that have an id of their own: one that is added again takes the place of the first. */
function getContextAttachmentKey(attachment: WorkspaceAttachment): string | undefined {
  if (attachment.kind !== "chat_history" && !isPullRequestContextAttachment(attachment)) return undefined;
  const { kind, id } = attachment;
  return JSON.stringify({ kind, id });
}

/** The newest record of a comment or a conversation holds, and stands last. */
export function appendWorkspaceAttachment(
  attachments: readonly WorkspaceAttachment[],
  added: WorkspaceAttachment,
): WorkspaceAttachment[] {
  const key = getContextAttachmentKey(added);
  const others = key === undefined ? attachments : attachments.filter((each) => getContextAttachmentKey(each) !== key);
  return [...others, added];
}
