import { pathToFileURL } from "node:url";
import type { ContentBlock, PromptCapabilities } from "@agentclientprotocol/sdk";
import type {
  AgentAttachment,
  ReviewAttachment,
  ReviewAttachmentComment,
} from "../../../src/protocol/agent-attachments.ts";
import type { Prompt } from "../agents/turn.ts";

/** A person's message as an agent takes it. Pictures are left out for one that can't see. */
export function describePrompt(prompt: Prompt, { image }: PromptCapabilities = {}): ContentBlock[] {
  const { text, images = [], attachments = [] } = prompt;
  return [
    ...(text ? [{ type: "text" as const, text }] : []),
    ...(image ? images.map(({ data, mimeType }) => ({ type: "image" as const, data, mimeType })) : []),
    ...attachments.map(describeAttachment),
  ];
}

function describeAttachment(attachment: AgentAttachment): ContentBlock {
  switch (attachment.type) {
    case "uploaded_file": {
      const { fileName: name, mimeType, size, path } = attachment;
      return { type: "resource_link", uri: pathToFileURL(path).href, name, mimeType, size };
    }
    case "text":
      return { type: "text", text: [attachment.title, attachment.text].filter(Boolean).join("\n\n") };
    case "review":
      return { type: "text", text: describeReview(attachment) };
    default: {
      const { type, number, title, url, body } = attachment;
      const kind = type === "github_pr" || type === "forge_change_request" ? "Change request" : "Issue";
      return { type: "text", text: [`${kind} ${number}: ${title}`, url, body].filter(Boolean).join("\n\n") };
    }
  }
}

const signs = { add: "+", remove: "-", context: " " };

/** The commented line between those around it, as a diff has them. */
function describeLines({ targetLine, lines }: ReviewAttachmentComment["context"]): string {
  const isTarget = (line: typeof targetLine) =>
    line.oldLineNumber === targetLine.oldLineNumber && line.newLineNumber === targetLine.newLineNumber;
  const shown = lines.some(isTarget) ? lines : [targetLine];
  return shown.map((line) => `${isTarget(line) ? ">" : " "} ${signs[line.type]}${line.content}`).join("\n");
}

function describeReview({ comments }: ReviewAttachment): string {
  const parts = comments.map(({ filePath, side, lineNumber, body, context }) => {
    const place = `${filePath}:${lineNumber}${side === "old" ? " (before the change)" : ""}`;
    return `${place}\n${describeLines(context)}\n${body}`;
  });
  return ["Comments on the changes:", ...parts].join("\n\n");
}
