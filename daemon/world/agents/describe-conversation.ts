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

/**
 * What was said and done up to the end of the turn that holds the boundary, as a text to start another agent with.
 * `earlier` is the same of the conversation from which this one goes on.
 */
export function describeConversation(
  { entries, epoch }: AgentTimeline,
  title: string | null,
  { cursor, messageId }: { cursor?: AgentTimelineCursor; messageId?: string },
  earlier: string | null = null,
): Conversation {
  if (cursor && cursor.epoch !== epoch) throw new Error("The conversation has changed since. Try again.");
  const isBoundary = ({ item, seqStart, seqEnd }: AgentTimelineEntry) =>
    cursor ? seqStart <= cursor.seq && cursor.seq <= seqEnd : "messageId" in item && item.messageId === messageId;
  const boundary = cursor || messageId ? entries.findIndex(isBoundary) : entries.length - 1;
  if (boundary < 0 && entries.length > 0) throw new Error("There is no such place in this conversation.");
  const next = entries.findIndex(({ item }, index) => index > boundary && item.type === "user_message");
  const items = entries.slice(0, next < 0 ? undefined : next).filter(({ item }) => describeItem(item));
  const last = items.at(-1);
  const said = condense(items.map(({ item }) => item));
  const text = said && earlier ? join([takeEnd(earlier, longestText - said.length - 2), said]).trim() : said;
  return {
    attachment: text ? { type: "text", mimeType: "text/plain", contextKind: "chat_history", title, text } : null,
    itemCount: items.length,
    boundaryMessageId: (last && "messageId" in last.item && last.item.messageId) || null,
    boundaryCursor: last ? { epoch, seq: last.seqEnd } : null,
  };
}

/** In characters. A model can read so much, and still has room for what it is told next. */
const longestText = 200_000;
/** The same of the newest entries, which stay as they are. */
const longestEnd = 150_000;
/** The same of the person's messages from before, and of each of them. */
const longestBefore = 49_000;
const longestMessage = 500;
const omission =
  "[The conversation is longer than this. Above are only the person's own messages, the longer ones cut; from here on it is whole.]";

const join = (texts: readonly string[]) => texts.join("\n\n");
const cut = (text: string) => (text.length > longestMessage ? `${text.slice(0, longestMessage - 1)}…` : text);

/** All of it, or what matters most of a long one. */
function condense(items: readonly AgentTimelineItem[]): string {
  const texts = items.map((item) => describeItem(item) ?? "");
  const whole = join(texts);
  if (whole.length <= longestText) return whole;
  const end = takeLast(texts, longestEnd);
  const before = items.slice(0, items.length - Math.max(1, end.length));
  const messages = before.flatMap((item) => (item.type === "user_message" ? cut(`User: ${item.text}`) : []));
  const newest = end.length > 0 ? end : [`…${texts.at(-1)!.slice(-longestEnd)}`];
  return join([...takeLast(messages, longestBefore), omission, ...newest]);
}

const takeEnd = (text: string, room: number) =>
  text.length <= room ? text : room > 1 ? `…${text.slice(1 - room)}` : "";

/** As many of the last ones as there is room for. */
function takeLast(texts: readonly string[], room: number): readonly string[] {
  let first = texts.length;
  for (let left = room; first > 0; first -= 1) {
    left -= texts[first - 1]!.length + 2;
    if (left < 0) break;
  }
  return texts.slice(first);
}

function describeItem(item: AgentTimelineItem): string | undefined {
  if (item.type === "user_message") return `User: ${item.text}`;
  if (item.type === "assistant_message") return `Agent: ${item.text}`;
  return item.type === "tool_call" ? `[${item.name}: ${describeCall(item.detail)}]` : undefined;
}
