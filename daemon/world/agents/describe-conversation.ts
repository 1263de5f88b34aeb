import type { TextAttachment } from "../../../src/protocol/agent-attachments.ts";
import type {
  AgentTimelineCursor,
  AgentTimelineEntry,
  AgentTimelineItem,
} from "../../../src/protocol/timeline-items.ts";
import type { AgentTimeline } from "./agent-timeline.ts";
import { describeCall } from "./describe-call.ts";

interface Conversation {
  /** Null when nothing was said yet. */
  attachment: TextAttachment | null;
  itemCount: number;
  boundaryMessageId: string | null;
  boundaryCursor: AgentTimelineCursor | null;
}

/** What was said and done up to the end of the turn that holds the boundary, as a text to start another agent with. */
export function describeConversation(
  { entries, epoch }: AgentTimeline,
  title: string | null,
  { cursor, messageId }: { cursor?: AgentTimelineCursor; messageId?: string },
): Conversation {
  if (cursor && cursor.epoch !== epoch) throw new Error("The conversation has changed since. Try again.");
  const isBoundary = ({ item, seqStart, seqEnd }: AgentTimelineEntry) =>
    cursor ? seqStart <= cursor.seq && cursor.seq <= seqEnd : "messageId" in item && item.messageId === messageId;
  const boundary = cursor || messageId ? entries.findIndex(isBoundary) : entries.length - 1;
  if (boundary < 0 && entries.length > 0) throw new Error("There is no such place in this conversation.");
  const next = entries.findIndex(({ item }, index) => index > boundary && item.type === "user_message");
  const items = entries.slice(0, next < 0 ? undefined : next).filter(({ item }) => describeItem(item));
  const last = items.at(-1);
  const text = items.map(({ item }) => describeItem(item)).join("\n\n");
  return {
    attachment: text ? { type: "text", mimeType: "text/plain", contextKind: "chat_history", title, text } : null,
    itemCount: items.length,
    boundaryMessageId: (last && "messageId" in last.item && last.item.messageId) || null,
    boundaryCursor: last ? { epoch, seq: last.seqEnd } : null,
  };
}

function describeItem(item: AgentTimelineItem): string | undefined {
  if (item.type === "user_message") return `User: ${item.text}`;
  if (item.type === "assistant_message") return `Agent: ${item.text}`;
  return item.type === "tool_call" ? `[${item.name}: ${describeCall(item.detail)}]` : undefined;
}
