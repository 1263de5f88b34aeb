import { isWorkspaceAttachment, type ComposerAttachment } from "../composer-attachment.ts";
import { returnReviewComments } from "../reviews/review-draft-store.ts";
import { findAgent } from "../session-selectors.ts";
import { sessionStore } from "../session-store.ts";
import { buildWorkspaceAttachmentScopeKey } from "./scope-key.ts";
import { workspaceAttachmentsStore } from "./workspace-attachments-store.ts";

/**
 * Gives back to a workspace what it had added to a message, when the message returns long after it left its composer:
 * by then only the message still has these attachments. The comments of a review go back to their lines.
 */
export function republishWorkspaceAttachments({
  serverId,
  agentId,
  attachments,
}: {
  serverId: string;
  agentId: string;
  attachments: readonly ComposerAttachment[];
}): void {
  returnReviewComments(attachments);
  const agent = findAgent(sessionStore.getState().sessions.get(serverId), agentId);
  if (!agent) return;
  const { workspaceId, cwd } = agent;
  const scopeKey = buildWorkspaceAttachmentScopeKey({ serverId, workspaceId, cwd });
  for (const attachment of attachments.filter(isWorkspaceAttachment))
    if (attachment.kind !== "review")
      workspaceAttachmentsStore.getState().addWorkspaceAttachment({ scopeKey, attachment });
}
