import type { ContentBlock, ToolCallContent } from "@agentclientprotocol/sdk";

/** Content of an agent as markdown. Pictures and sounds are only named: the conversation has no place for them. */
export function describeContent(block: ContentBlock): string {
  switch (block.type) {
    case "text":
      return block.text;
    case "resource_link":
      return `[${block.title ?? block.name}](${block.uri})`;
    case "resource":
      return "text" in block.resource ? block.resource.text : block.resource.uri;
    case "image":
      return block.uri ? `[image](${block.uri})` : "(an image)";
    case "audio":
      return "(a recording)";
  }
}

/** The texts of a tool call. */
export function describeCallContent(content: readonly ToolCallContent[] = []): string {
  const texts = content.flatMap((part) => (part.type === "content" ? describeContent(part.content) : []));
  return texts.map(withoutFence).join("\n");
}

/** Many agents fence off whatever their tools gave, so that it can be drawn as markdown. */
function withoutFence(text: string): string {
  return /^\s*(`{3,})[^\n`]*\n(?<inside>[^]*?)\n?\1\s*$/.exec(text)?.groups?.["inside"] ?? text;
}
