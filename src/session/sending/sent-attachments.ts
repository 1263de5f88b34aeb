import type { AgentAttachment } from "../../protocol/agent-attachments.ts";
import type { AttachmentMetadata } from "../attachment-metadata.ts";
import type { ComposerAttachment } from "../composer-attachment.ts";

/** Hosts from before other forges than GitHub know their own kinds only. */
export type ComposerAttachmentSubmitFormat = "forge" | "legacy-github";

export function resolveComposerAttachmentSubmitFormat({
  supportsForgeAttachments = true,
}: {
  supportsForgeAttachments?: boolean;
}): ComposerAttachmentSubmitFormat {
  return supportsForgeAttachments ? "forge" : "legacy-github";
}

type Kind = ComposerAttachment["kind"];
type OfKind<Chosen extends Kind> = Extract<ComposerAttachment, { kind: Chosen }>;
type ForgeItem = OfKind<"forge_issue" | "forge_change_request">["item"];

/** What travels with a message: images, which still have to be read, and all the rest as the host takes it. */
export function splitComposerAttachmentsForSubmit(
  composed: readonly ComposerAttachment[],
  { format = "forge" }: { format?: ComposerAttachmentSubmitFormat } = {},
): { images: AttachmentMetadata[]; attachments: AgentAttachment[] } {
  const images: AttachmentMetadata[] = [];
  const attachments: AgentAttachment[] = [];
  for (const attachment of composed) {
    if (attachment.kind === "image") images.push(attachment.metadata);
    else {
      const screenshot = attachment.kind === "browser_element" && attachment.attachment.screenshot;
      if (screenshot) images.push(screenshot);
      attachments.push(toAgentAttachment(attachment, format));
    }
  }
  return { images, attachments };
}

function toAgentAttachment(
  attachment: Exclude<ComposerAttachment, { kind: "image" }>,
  format: ComposerAttachmentSubmitFormat,
): AgentAttachment {
  switch (attachment.kind) {
    case "file":
    case "review":
    case "chat_history":
      return attachment.attachment;
    case "workspace_file":
      return workspaceFileAttachmentToAgentAttachment(attachment);
    case "plugin_resource":
      return pluginResourceAttachmentToAgentAttachment(attachment);
    case "browser_element": {
      const { tag, formatted } = attachment.attachment;
      return textAttachment(`Browser element · ${tag}`, formatted);
    }
    case "forge_issue":
    case "forge_change_request":
    case "github_issue":
    case "github_pr":
      return forgeItemToAgentAttachment(attachment.item, format);
    default:
      return textAttachment(attachment.title, attachment.text);
  }
}

function textAttachment(title: string, text: string) {
  return { type: "text" as const, mimeType: "text/plain" as const, title, text };
}

export function workspaceFileAttachmentToAgentAttachment({ path, selection }: OfKind<"workspace_file">) {
  const lines = selection.kind === "line_range" ? `\nLines: ${selection.startLine}-${selection.endLine}` : "";
  return textAttachment(path.slice(path.lastIndexOf("/") + 1), `Workspace file: ${path}${lines}`);
}

export function pluginResourceAttachmentToAgentAttachment({
  pluginId,
  sourceTitle,
  item,
}: OfKind<"plugin_resource">): AgentAttachment {
  const { text, resourceType, id, identifier, title, url } = item;
  const resource = { provider: pluginId, providerLabel: sourceTitle, resourceType, id, identifier, title, url };
  return { ...textAttachment(`${identifier} ${title}`, text), externalResource: resource };
}

/** What the item is decides, not the kind of the attachment that holds it: those have changed over time. */
function forgeItemToAgentAttachment(item: ForgeItem, format: ComposerAttachmentSubmitFormat): AgentAttachment {
  const { number, title, url, body, baseRefName, headRefName, projectPath, forge = "github" } = item;
  const issue = { number, title, url, ...(body && { body }) };
  const change = { ...issue, ...(baseRefName && { baseRefName }), ...(headRefName && { headRefName }) };
  const isChange = item.kind === "change_request";
  if (format === "legacy-github") {
    return isChange
      ? { type: "github_pr", mimeType: "application/github-pr", ...change }
      : { type: "github_issue", mimeType: "application/github-issue", ...issue };
  }
  const origin = { forge, ...(projectPath && { projectPath }) };
  return isChange
    ? { type: "forge_change_request", mimeType: "application/ruvak-forge-change-request", ...origin, ...change }
    : { type: "forge_issue", mimeType: "application/ruvak-forge-issue", ...origin, ...issue };
}
