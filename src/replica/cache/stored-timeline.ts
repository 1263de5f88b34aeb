import { z } from "zod";
import { AgentProviderSchema } from "@/protocol/provider-records";
import { AgentTimelineCursorSchema, TodoEntrySchema, ToolCallTimelineItemSchema } from "@/protocol/timeline-items";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { TimelineRange } from "@/session/timeline/timeline-range";
import { isUnreconciledLocalUserMessage } from "@/session/timeline/user-message";
import { StoredDateSchema } from "./stored-date";

const MAX_ITEMS = 50;

const { seq } = AgentTimelineCursorSchema.shape;
const text = z.string();
const messageId = z.string().optional();

function item<const Kind extends string, Fields extends z.ZodRawShape>(kind: Kind, fields: Fields) {
  return z.strictObject({
    kind: z.literal(kind),
    id: z.string(),
    timelineCursor: z.strictObject(AgentTimelineCursorSchema.shape).optional(),
    turnId: z.string().optional(),
    timestamp: StoredDateSchema,
    ...fields,
  });
}

const StoredTimelineItemSchema = z.discriminatedUnion("kind", [
  item("user_message", { clientMessageId: messageId, messageId, text }),
  item("assistant_message", { messageId, text }),
  item("thought", { text, status: z.enum(["loading", "ready"]) }),
  item("todo_list", {
    provider: AgentProviderSchema,
    items: z.array(z.strictObject(TodoEntrySchema.shape)),
    activity: z.discriminatedUnion("type", [
      z.strictObject({ type: z.literal("created"), count: z.int().min(0) }),
      z.strictObject({ type: z.enum(["added", "started", "completed"]), task: text }),
    ]),
  }),
  item("notification", {
    sourceType: z.enum(["error", "notification"]),
    level: z.enum(["info", "warning", "error"]),
    message: text,
  }),
  item("compaction", {
    status: z.enum(["loading", "completed"]),
    trigger: z.enum(["auto", "manual"]).optional(),
    preTokens: z.number().optional(),
  }),
  item("tool_call", { provider: AgentProviderSchema, item: ToolCallTimelineItemSchema }),
  item("plugin", {
    pluginId: z.string(),
    pluginItemId: z.string(),
    itemKind: z.string(),
    version: z.number(),
    data: z.unknown().optional(),
  }),
]);
export type StoredTimelineItem = z.infer<typeof StoredTimelineItemSchema>;

export const StoredTimelineSchema = z.strictObject({
  agentId: z.string(),
  items: z.array(StoredTimelineItemSchema),
  range: z.strictObject({ epoch: z.string(), startSeq: seq, endSeq: seq }).nullable(),
  hasOlder: z.boolean(),
});

/** The end of an agent's timeline. */
export interface StoredTimeline {
  agentId: string;
  items: StreamItem[];
  /** The part of the host's timeline that the items are. Null: they are only something to show at first. */
  range: TimelineRange | null;
  hasOlder: boolean;
}

/** A timeline to be stored. What still streams is joined on only when it is written, not with every word. */
export interface HeldTimeline extends StoredTimeline {
  head?: StreamItem[] | undefined;
}

function serializeItem(streamItem: StreamItem): StoredTimelineItem {
  if (streamItem.kind === "user_message") {
    const { images: _images, attachments: _attachments, ...message } = streamItem;
    return message;
  }
  if (streamItem.kind !== "tool_call") return streamItem;
  const { payload, ...common } = streamItem;
  const { provider, ...call } = payload.data;
  return { ...common, provider, item: { type: "tool_call", ...call } };
}

function deserializeItem(stored: StoredTimelineItem): StreamItem {
  if (stored.kind !== "tool_call") return stored;
  const {
    provider,
    item: { type: _type, ...call },
    ...common
  } = stored;
  return { ...common, payload: { source: "agent", data: { provider, ...call } } };
}

export function deserializeTimeline({ items, ...timeline }: z.infer<typeof StoredTimelineSchema>): StoredTimeline {
  return { ...timeline, items: items.map(deserializeItem) };
}

/**
 * Keeps the last items. The range stays only when it holds all of them, each whole, and one stands at its end: who goes
 * on from there must not miss what was not stored.
 */
export function serializeTimeline({ agentId, items, head = [], range, hasOlder }: HeldTimeline) {
  // A prompt that the host has not echoed is not part of its timeline yet.
  const known = [...items, ...head].filter(
    (each) => each.kind !== "user_message" || !isUnreconciledLocalUserMessage(each),
  );
  const stored = { agentId, items: known.slice(-MAX_ITEMS).map(serializeItem), range: null, hasOlder: false };
  if (!range || range.retainedRanges || known.length > MAX_ITEMS) return stored;
  const { epoch, startSeq, endSeq } = range;
  const isWithin = (each: StreamItem) => {
    const cursor = each.timelineCursor;
    return cursor?.epoch === epoch && cursor.seq >= startSeq && cursor.seq <= endSeq && !hasFiles(each);
  };
  if (!known.every(isWithin) || !known.some((each) => each.timelineCursor?.seq === endSeq)) return stored;
  return { ...stored, range: { epoch, startSeq, endSeq }, hasOlder };
}

const hasFiles = (each: StreamItem) => each.kind === "user_message" && Boolean(each.images || each.attachments);
