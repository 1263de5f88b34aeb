/*
 * Draws one attachment as a framed label, whose props are all worked out from the attachment and
 * the translation function, so the tile keeps no state.
 */
import { useTranslation } from "react-i18next";
import { AttachmentFrame, AttachmentLabel } from "@/composer/pills/attachment-frame";
import { getAgentAttachmentPillContent } from "@/composer/pills/pill-content";
import type { AgentAttachment } from "@/protocol/agent-attachments";

export function AgentAttachmentTile({ attachment }: { attachment: AgentAttachment }) {
  const { t } = useTranslation();
  return (
    <AttachmentFrame>
      <AttachmentLabel {...getAgentAttachmentPillContent(attachment, t)} />
    </AttachmentFrame>
  );
}
