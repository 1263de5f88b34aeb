import { z } from "zod";
import { isRecord } from "../base/is-record.ts";
import { JsonObjectSchema } from "./json-value.ts";
import { PluginIdSchema } from "./plugin-records.ts";
import { AgentProviderSchema } from "./provider-records.ts";
import { ToolCallDetailSchema, toUnclassifiedDetail } from "./tool-call-detail.ts";

const seq = z.int().min(0);

const toolCallFields = {
  type: z.literal("tool_call"),
  /** Later items with the same id describe the same call. */
  callId: z.string(),
  name: z.string(),
  detail: ToolCallDetailSchema,
  metadata: JsonObjectSchema.optional(),
};

export const ToolCallTimelineItemSchema = z.discriminatedUnion("status", [
  z.object({ ...toolCallFields, status: z.enum(["running", "completed", "canceled"]), error: z.null() }),
  z.object({
    ...toolCallFields,
    status: z.literal("failed"),
    /** Any JSON but null, false and "" too. */
    error: z.custom<string | number | boolean | object>((error) => error !== undefined && error !== null),
  }),
]);
export type ToolCallTimelineItem = z.infer<typeof ToolCallTimelineItemSchema>;

export const TodoEntrySchema = z.object({
  text: z.string(),
  completed: z.boolean(),
  id: z.string().optional(),
  status: z.enum(["pending", "in_progress", "completed"]).optional(),
  /** Stands in for `text` while the task is in progress. */
  activeForm: z.string().optional(),
});
export type TodoEntry = z.infer<typeof TodoEntrySchema>;

/** One thing in a conversation. */
export const AgentTimelineItemPayloadSchema = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("user_message"),
    text: z.string(),
    /** The daemon's id of the message. */
    messageId: z.string().optional(),
    /** The id that the sending client chose. */
    clientMessageId: z.string().optional(),
  }),
  z.object({ type: z.literal("assistant_message"), text: z.string(), messageId: z.string().optional() }),
  z.object({ type: z.literal("reasoning"), text: z.string() }),
  ToolCallTimelineItemSchema,
  z.object({ type: z.literal("todo"), items: z.array(TodoEntrySchema) }),
  z.object({ type: z.literal("error"), message: z.string() }),
  z.object({ type: z.literal("notification"), level: z.enum(["info", "warning", "error"]), message: z.string() }),
  z.object({
    type: z.literal("compaction"),
    status: z.enum(["loading", "completed"]),
    trigger: z.enum(["auto", "manual"]).optional(),
    preTokens: z.number().optional(),
  }),
  z.object({
    type: z.literal("plugin"),
    id: z.string(),
    pluginId: PluginIdSchema,
    kind: z.string(),
    version: z.number(),
    data: z.unknown().optional(),
  }),
]);

/** An item of a kind that only newer hosts know. It keeps its place in the timeline, and shows nothing. */
interface UnreadableTimelineItem {
  type: "unreadable";
  /** The item as it came: a later version can read it. */
  told?: unknown;
}

/** An item as it is told or kept. One that can't be read doesn't take the page around it along. */
export const ToldTimelineItemSchema = z.unknown().transform(readTimelineItem);
export type AgentTimelineItem = z.infer<typeof ToldTimelineItemSchema>;

function readTimelineItem(received: unknown): z.infer<typeof AgentTimelineItemPayloadSchema> | UnreadableTimelineItem {
  // What an older version could not read, this one may.
  const told = isRecord(received) && received.type === "unreadable" ? received.told : received;
  const { data } = AgentTimelineItemPayloadSchema.safeParse(told);
  if (data || !isRecord(told)) return data ?? { type: "unreadable", told };
  // A tool call whose details can't be read still shows its name, and how it went.
  const call = ToolCallTimelineItemSchema.safeParse({ ...told, detail: toUnclassifiedDetail(told.detail) });
  return call.data ?? { type: "unreadable", told };
}

/** A position in an agent's timeline. Positions of different epochs cannot be compared. */
export const AgentTimelineCursorSchema = z.object({ epoch: z.string(), seq });
export type AgentTimelineCursor = z.infer<typeof AgentTimelineCursorSchema>;

export const SourceSeqRangeSchema = z.object({ startSeq: seq, endSeq: seq });
export type SourceSeqRange = z.infer<typeof SourceSeqRangeSchema>;

/** One entry of a fetched page: an item, and the events that were folded into it. */
export const AgentTimelineEntryPayloadSchema = z.object({
  provider: AgentProviderSchema,
  item: ToldTimelineItemSchema,
  turnId: z.string().optional(),
  timestamp: z.string(),
  seqStart: seq,
  seqEnd: seq,
  /** Empty: the one run from `seqStart` to `seqEnd`. */
  sourceSeqRanges: z.array(SourceSeqRangeSchema),
  /** How the host put the entry together. Nothing depends on it, so a word that is new is no fault. */
  collapsed: z.array(z.enum(["assistant_merge", "reasoning_merge", "tool_lifecycle", "identity"])).catch([]),
});
export type AgentTimelineEntry = z.infer<typeof AgentTimelineEntryPayloadSchema>;
