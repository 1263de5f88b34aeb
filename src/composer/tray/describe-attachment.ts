import type { TFunction } from "i18next";
import { getFileNameFromPath, getFileTypeLabel } from "@/base/file-names";
import {
  isPullRequestContextAttachment,
  isWorkspaceAttachment,
  type ComposerAttachment,
  type WorkspaceAttachment,
} from "@/session/composer-attachment";
import { identifyAttachment } from "@/session/identify-attachment";
import { getWorkspaceFileAttachmentSubtitle } from "@/session/workspace-file-attachment";
import { nameForgeItem } from "../intake/forge-words";
import { getWorkspaceAttachmentPillContent, type AttachmentPillContent } from "../pills/pill-content";

interface Labels {
  /** What pressing the pill does, for screen readers. */
  open: string;
  remove: string;
}

interface AttachmentDescription extends AttachmentPillContent {
  labels: Labels;
}

/** Different keys for all attachments, though the same part of a page may have been picked twice. */
export function getListKeys(attachments: readonly ComposerAttachment[]): string[] {
  const counts = new Map<string, number>();
  return attachments.map((attachment) => {
    const key = identifyAttachment(attachment);
    const count = counts.get(key) ?? 0;
    counts.set(key, count + 1);
    return `${key}#${count}`;
  });
}

/** What the pill of an attachment says. Images show themselves. */
export function describeAttachment(
  attachment: Exclude<ComposerAttachment, { kind: "image" }>,
  t: TFunction,
): AttachmentDescription {
  if (isWorkspaceAttachment(attachment)) {
    const content = getWorkspaceAttachmentPillContent(attachment, t);
    return { ...content, labels: nameWorkspaceAttachment(attachment, t) };
  }
  const describeFile = (title: string, subtitle: string): AttachmentDescription => {
    const labels = { open: title, remove: t("composer.attachments.removeFile") };
    return { icon: "text", title, subtitle, labels };
  };
  /** `kind` is the word within a sentence. */
  const nameItem = (name: { kind: string; number: string }, kind = name.kind) => {
    const said = { kind, number: name.number };
    const labels = {
      open: t("composer.attachments.openGithub", said),
      remove: t("composer.attachments.removeGithub", said),
    };
    return { subtitle: `${name.kind} ${name.number}`, labels };
  };
  switch (attachment.kind) {
    case "file": {
      const { fileName } = attachment.attachment;
      return describeFile(fileName, getFileTypeLabel(fileName) ?? t("message.attachments.file"));
    }
    case "workspace_file":
      return describeFile(getFileNameFromPath(attachment.path), getWorkspaceFileAttachmentSubtitle(attachment));
    case "plugin_resource": {
      const { sourceTitle, item } = attachment;
      return { icon: "issue", title: item.title, ...nameItem({ kind: sourceTitle, number: item.identifier }) };
    }
    default: {
      const { item } = attachment;
      const name = nameForgeItem(item);
      return item.kind === "issue"
        ? { icon: "issue", title: item.title, ...nameItem(name, "issue") }
        : { icon: "change-request", title: item.title, ...nameItem(name) };
    }
  }
}

function nameWorkspaceAttachment(attachment: WorkspaceAttachment, t: TFunction): Labels {
  if (isPullRequestContextAttachment(attachment))
    return { open: "Open context attachment", remove: "Remove context attachment" };
  switch (attachment.kind) {
    case "browser_element":
      return {
        open: t("composer.attachments.openBrowserElement"),
        remove: t("composer.attachments.removeBrowserElement"),
      };
    case "chat_history":
      return { open: "Open chat history attachment", remove: "Remove chat history attachment" };
    case "review":
      return { open: t("composer.attachments.openReview"), remove: t("composer.attachments.removeReview") };
  }
}
