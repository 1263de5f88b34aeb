import { pathToFileURL } from "node:url";
import type { ContentBlock, PromptCapabilities } from "@agentclientprotocol/sdk";
import type {
  AgentAttachment,
  ReviewAttachment,
  ReviewAttachmentComment,
} from "../../../src/protocol/agent-attachments.ts";
import { describeCommentPlace } from "../../../src/protocol/review-comments.ts";
import type { Prompt } from "../agents/unheard-prompts.ts";

/** What an agent can read. */
export interface Reader extends PromptCapabilities {
  /** It looks for a file under the very letters of its address, where others read %20 as a space. */
  readsPlainAddresses?: boolean;
}

/** Stand around a message that the agent is not to act on. */
export const stoppedMarks = {
  start: "[I stopped this message before you got it. Do nothing about it unless I ask for it again:]",
  end: "[That was the stopped message.]",
};

/** A person's message as an agent takes it. Pictures are left out for one that can't see. */
export function describePrompt({ isStopped, ...prompt }: Prompt, reader: Reader = {}): ContentBlock[] {
  if (isStopped) {
    const { start, end } = stoppedMarks;
    return [{ type: "text", text: start }, ...describePrompt(prompt, reader), { type: "text", text: end }];
  }
  const { text, images = [], attachments = [] } = prompt;
  return [
    ...(text ? [{ type: "text" as const, text }] : []),
    ...(reader.image ? images.map(({ data, mimeType }) => ({ type: "image" as const, data, mimeType })) : []),
    ...attachments.map((attachment) => describeAttachment(attachment, reader)),
  ];
}

function describeAttachment(attachment: AgentAttachment, { readsPlainAddresses }: Reader): ContentBlock {
  switch (attachment.type) {
    case "uploaded_file": {
      const { fileName: name, size, path } = attachment;
      const uri = readsPlainAddresses ? `file://${path}` : pathToFileURL(path).href;
      // Without its media type, so that the agent looks for itself. OpenCode hands the model any file with another type
      // than plain text as it is, and one that the model can't take fails this message and all that follow.
      return { type: "resource_link", uri, name, size };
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
  const parts = comments.map((comment) =>
    [describeCommentPlace(comment), describeLines(comment.context), comment.body].join("\n"),
  );
  return ["Comments on the changes:", ...parts].join("\n\n");
}
