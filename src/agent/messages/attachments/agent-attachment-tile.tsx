import type { TFunction } from "i18next";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { AgentAttachment, TextAttachment } from "@/protocol/agent-attachments";
import { normalizeForge } from "@/protocol/forge";
import { CircleDot, FileText, GitPullRequest, MessageSquareCode } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { AttachmentFrame, AttachmentLabel } from "./attachment-frame";

interface AttachmentPillContent {
  icon: ReactNode;
  title: string;
  subtitle: string;
}

const glyph = (icon: typeof FileText) => <ThemedIcon icon={icon} size={ICON_SIZE.sm} color={foregroundMuted} />;
const reviewGlyph = glyph(MessageSquareCode);
const changeRequestGlyph = glyph(GitPullRequest);
const issueGlyph = glyph(CircleDot);
const textGlyph = glyph(FileText);

/** What the tile of an attachment says that was sent with a message. */
export function getAgentAttachmentPillContent(attachment: AgentAttachment, t: TFunction): AttachmentPillContent {
  switch (attachment.type) {
    case "review": {
      const count = attachment.comments.length;
      const subtitle =
        count === 1 ? t("message.attachments.commentsOne") : t("message.attachments.commentsMany", { count });
      return { icon: reviewGlyph, title: t("message.attachments.review"), subtitle };
    }
    case "forge_change_request": {
      const kind = normalizeForge(attachment.forge) === "gitlab" ? "MR !" : "PR #";
      return { icon: changeRequestGlyph, title: attachment.title, subtitle: kind + attachment.number };
    }
    case "github_pr":
      return { icon: changeRequestGlyph, title: attachment.title, subtitle: `PR #${attachment.number}` };
    case "forge_issue":
    case "github_issue":
      return { icon: issueGlyph, title: attachment.title, subtitle: `Issue #${attachment.number}` };
    case "text":
      return getTextContent(attachment, t);
    case "uploaded_file": {
      const [, extension] = /[^.]\.([a-z\d]{1,8})$/i.exec(attachment.fileName) ?? [];
      const subtitle = extension?.toUpperCase() ?? t("message.attachments.file");
      return { icon: textGlyph, title: attachment.fileName, subtitle };
    }
  }
}

function getTextContent({ title, contextKind, externalResource }: TextAttachment, t: TFunction): AttachmentPillContent {
  if (externalResource) {
    const { providerLabel, identifier } = externalResource;
    return { icon: issueGlyph, title: externalResource.title, subtitle: `${providerLabel} ${identifier}` };
  }
  return {
    icon: textGlyph,
    title: title ?? t("message.attachments.textAttachment"),
    subtitle: contextKind === "chat_history" ? "Previous conversation" : t("message.attachments.text"),
  };
}

export function AgentAttachmentTile({ attachment }: { attachment: AgentAttachment }) {
  const { t } = useTranslation();
  return (
    <AttachmentFrame>
      <AttachmentLabel {...getAgentAttachmentPillContent(attachment, t)} />
    </AttachmentFrame>
  );
}
