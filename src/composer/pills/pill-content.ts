/*
 * Turns an attachment into the icon, title and subtitle of its tile, without drawing anything.
 * There are two ways in, one for attachments sent with a message and one for those the workspace
 * puts into a composer. Both end in the same helpers for reviews and texts, so these look alike
 * before and after sending.
 */
import type { TFunction } from "i18next";
import { getFileTypeLabel } from "@/base/file-names";
import type { AgentAttachment, TextAttachment } from "@/protocol/agent-attachments";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import { normalizeForge } from "@/protocol/forge";
import {
  isPullRequestContextAttachment,
  type ForgeContextAttachment,
  type WorkspaceAttachment,
} from "@/session/composer-attachment";

/** What the tile of an attachment says. */
export interface AttachmentPillContent {
  icon: "review" | "change-request" | "issue" | "text" | "element";
  title: string;
  subtitle: string;
}

/** The tile of an attachment that was sent with a message. */
export function getAgentAttachmentPillContent(attachment: AgentAttachment, t: TFunction): AttachmentPillContent {
  // There is no default branch: each type returns its own content, and a new type needs a case
  // here.
  switch (attachment.type) {
    case "review":
      return describeReview(attachment.comments.length, t);
    // Abbreviation and number sign depend on the forge. If its presentation gives "MR" and "!",
    // number 12 becomes "MR !12".
    case "forge_change_request": {
      const { changeRequestAbbrev, numberPrefix } = getForgePresentation(normalizeForge(attachment.forge));
      const subtitle = `${changeRequestAbbrev} ${numberPrefix}${attachment.number}`;
      return { icon: "change-request", title: attachment.title, subtitle };
    }
    case "github_pr":
      return { icon: "change-request", title: attachment.title, subtitle: `PR #${attachment.number}` };
    case "forge_issue":
    case "github_issue":
      return { icon: "issue", title: attachment.title, subtitle: `Issue #${attachment.number}` };
    // A text that stands for an external resource is shown as an issue, under the provider's label
    // and identifier; other texts get the common text tile.
    case "text": {
      if (!attachment.externalResource) return describeText(attachment, t);
      const { title, providerLabel, identifier } = attachment.externalResource;
      return { icon: "issue", title, subtitle: `${providerLabel} ${identifier}` };
    }
    case "uploaded_file": {
      const { fileName } = attachment;
      return { icon: "text", title: fileName, subtitle: getFileTypeLabel(fileName) ?? t("message.attachments.file") };
    }
  }
}

/** The tile of what another part of the workspace has put into a composer. */
export function getWorkspaceAttachmentPillContent(
  attachment: WorkspaceAttachment,
  t: TFunction,
): AttachmentPillContent {
  // These are told apart by the guard and must be dealt with first, since the switch below has no
  // case for their kinds.
  if (isPullRequestContextAttachment(attachment))
    return { icon: "text", title: attachment.title, subtitle: getPullRequestContextSubtitle(attachment) };
  switch (attachment.kind) {
    case "browser_element":
      return { icon: "element", title: attachment.attachment.tag, subtitle: t("composer.attachments.element") };
    case "chat_history":
      return describeText(attachment.attachment, t);
    case "review":
      return describeReview(attachment.commentCount, t);
  }
}

/**
 * Only exactly 1 takes the singular, so 0 goes to the plural wording with its count.
 */
function describeReview(count: number, t: TFunction): AttachmentPillContent {
  const subtitle =
    count === 1 ? t("message.attachments.commentsOne") : t("message.attachments.commentsMany", { count });
  return { icon: "review", title: t("message.attachments.review"), subtitle };
}

/**
 * The fallback title is used for null or undefined alone; an empty title stays empty.
 */
function describeText({ title, contextKind }: TextAttachment, t: TFunction): AttachmentPillContent {
  return {
    icon: "text",
    title: title ?? t("message.attachments.textAttachment"),
    subtitle: contextKind === "chat_history" ? "Previous conversation" : t("message.attachments.text"),
  };
}

/**
 * Goes by the ending of the kind, whatever stands in front of it. A kind ending in "_comment"
 * gives "Comment", and one with neither ending counts as a review.
 */
function getPullRequestContextSubtitle({ kind }: ForgeContextAttachment): string {
  if (kind.endsWith("_check")) return "Check logs";
  return kind.endsWith("_comment") ? "Comment" : "Review";
}
