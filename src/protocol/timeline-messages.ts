/*
 * Defines the messages that read an agent's timeline, add to it and follow it, along with those
 * for subagents and for forking a conversation. A client fetches pages by direction and cursor,
 * and the shared page fields tell it how a page fits what it already holds. Live events arrive
 * beside the pages as pushes, and a replacement push sends the client back to fetching. A `seq`
 * means something only within its `epoch`, so the two travel together in cursors and answers.
 * Items are read by `ToldTimelineItemSchema`, so one of an unknown kind doesn't fail the page
 * around it.
 */
import { z } from "zod";
import { TextAttachmentSchema } from "./agent-attachments.ts";
import { AgentSnapshotPayloadSchema } from "./agent-records.ts";
import { envelope, push, request, response } from "./message.ts";
import { AgentProviderSchema } from "./provider-records.ts";
import { recordList } from "./record-list.ts";
import { AgentStreamMessageSchema } from "./stream-events.ts";
import {
  AgentTimelineCursorSchema,
  AgentTimelineEntryPayloadSchema,
  SourceSeqRangeSchema,
  ToldTimelineItemSchema,
} from "./timeline-items.ts";

/**
 * Zero is a real position, so test an optional or nullable `seq` against undefined or null, not
 * for being falsy.
 */
const seq = z.int().min(0);
const error = z.string().nullable();
/**
 * Optional in the requests but required in each page, so a client that left it out can see which
 * direction the page has.
 */
const direction = z.enum(["tail", "before", "after"]);
const projection = z.enum(["projected", "canonical"]);

/** What every timeline page says of itself. */
const pageFields = {
  direction,
  epoch: z.string(),
  /** Drop what is held of this timeline and rebuild it from this page. */
  reset: z.boolean(),
  staleCursor: z.boolean(),
  gap: z.boolean(),
  /** The daemon's whole timeline; `nextSeq` is the next number it will give. */
  window: z.object({ minSeq: seq, maxSeq: seq, nextSeq: seq }),
  hasOlder: z.boolean(),
  hasNewer: z.boolean(),
};

/**
 * The optional fields get no defaults here, so the daemon has to settle what their absence means.
 * The schema also lets through a `limit` of 0, and "before" or "after" without a cursor.
 */
export const FetchAgentTimelineRequestMessageSchema = request("fetch_agent_timeline_request", {
  agentId: z.string(),
  direction: direction.optional(),
  /** "before" and "after" leave out the entry at this position. */
  cursor: AgentTimelineCursorSchema.optional(),
  limit: z.int().min(0).optional(),
  projection: projection.optional(),
  /** Asks for a page to merge into what the client holds, rather than to replace it. */
  mergeWindow: z.boolean().optional(),
});
/**
 * `agent`, both cursors and `error` must be present, if only as null. The number of entries is not
 * the number of positions: an entry with `seqStart` 4, `seqEnd` 9 and an empty `sourceSeqRanges`
 * covers six of them.
 */
export const FetchAgentTimelineResponseMessageSchema = response("fetch_agent_timeline_response", {
  agentId: z.string(),
  agent: AgentSnapshotPayloadSchema.nullable(),
  projection,
  ...pageFields,
  startCursor: AgentTimelineCursorSchema.nullable(),
  endCursor: AgentTimelineCursorSchema.nullable(),
  mergeWindow: z.boolean().optional(),
  entries: z.array(AgentTimelineEntryPayloadSchema),
  error,
});

/**
 * `cursor` is a bare number here, without an epoch: it takes the `nextCursor` of the previous
 * answer. Compare the `epoch` of successive answers before joining their locations.
 */
export const AgentTimelineSearchRequestMessageSchema = request("agent.timeline.search.request", {
  agentId: z.string(),
  query: z.string(),
  cursor: seq.optional(),
});
/**
 * `count` is either absent or at least 1, never 0.
 */
export const AgentTimelineSearchResponseMessageSchema = response("agent.timeline.search.response", {
  agentId: z.string(),
  epoch: z.string(),
  locations: z.array(z.object({ seq, role: z.enum(["user", "assistant"]), count: z.int().min(1).optional() })),
  /** Only null ends the search; 0 is a place to go on from. */
  nextCursor: seq.nullable(),
  error,
});

export const AgentTimelineListPromptsRequestMessageSchema = request("agent.timeline.list_prompts.request", {
  agentId: z.string(),
});
/**
 * A prompt's `seq` and the `epoch` beside the list make a cursor for a fetch. Since "before" and
 * "after" leave out the entry at the cursor, such a page won't hold the prompt itself.
 */
export const AgentTimelineListPromptsResponseMessageSchema = response("agent.timeline.list_prompts.response", {
  agentId: z.string(),
  epoch: z.string(),
  prompts: z.array(z.object({ seq, timestamp: z.string(), preview: z.string() })),
  error,
});

/**
 * A `pluginId` sent along in the item is stripped by the parse. `version` is stricter than in a
 * timeline item: 0.5 passes there and fails here.
 */
export const AgentTimelineAppendRequestSchema = request("agent.timeline.append.request", {
  agentId: z.string(),
  /** The daemon adds the plugin's id. */
  item: z.object({
    type: z.literal("plugin"),
    id: z.string(),
    kind: z.string(),
    version: z.int().min(1),
    data: z.unknown().optional(),
  }),
});
/**
 * Tells where the item landed; the two fields together make a cursor. There is no `error` field to
 * report a failure in.
 */
export const AgentTimelineAppendResponseSchema = response("agent.timeline.append.response", {
  seq,
  epoch: z.string(),
});

/**
 * An empty list passes, and so do repeated ids.
 */
export const SetAgentTimelineSubscriptionRequestMessageSchema = request("agent.timeline.set_subscription.request", {
  agentIds: z.array(z.string()),
});
export const SetAgentTimelineSubscriptionResponseMessageSchema = response("agent.timeline.set_subscription.response", {
  subscriptionId: z.string().optional(),
  agentIds: z.array(z.string()),
});

/** What is held of the agent's timeline is stale: fetch its newest page again. */
export const AgentTimelineReplacementMessageSchema = push("agent.timeline.replacement", {
  subscriptionId: z.string().optional(),
  agentId: z.string(),
  epoch: z.string(),
});

/** A child agent that the provider itself ran inside an agent. */
export const ProviderSubagentDescriptorPayloadSchema = z.object({
  id: z.string(),
  parentAgentId: z.string(),
  parentSubagentId: z.string().nullish(),
  provider: AgentProviderSchema,
  title: z.string().nullable(),
  description: z.string().nullable(),
  status: z.enum(["running", "completed", "failed", "canceled"]),
  createdAt: z.string(),
  updatedAt: z.string(),
  toolCallId: z.string().nullable(),
  cwd: z.string().nullish(),
  subtitle: z.string().nullish(),
});
export type ProviderSubagentDescriptor = z.infer<typeof ProviderSubagentDescriptorPayloadSchema>;

export const ProviderSubagentListRequestMessageSchema = request("agent.provider_subagents.list.request", {
  parentAgentId: z.string(),
});
/**
 * The list is flat: a subagent that belongs to another names it in `parentSubagentId`, and a tree
 * has to be built from that.
 */
export const ProviderSubagentListResponseMessageSchema = response("agent.provider_subagents.list.response", {
  parentAgentId: z.string(),
  subagents: recordList(ProviderSubagentDescriptorPayloadSchema),
  error,
});

/**
 * Offers neither `projection` nor `mergeWindow`, unlike the fetch of an agent's own timeline.
 */
export const ProviderSubagentTimelineRequestMessageSchema = request("agent.provider_subagents.timeline.get.request", {
  parentAgentId: z.string(),
  subagentId: z.string(),
  direction: direction.optional(),
  cursor: AgentTimelineCursorSchema.optional(),
  limit: z.int().min(0).optional(),
});
/**
 * Looser than an agent's page: the cursors may be absent as well as null, and a row must have
 * `seq` but not a range. A row with `seq` 7 and no ends covers just 7. The provider is given once
 * for the page instead of in each row.
 */
export const ProviderSubagentTimelineResponseMessageSchema = response(
  "agent.provider_subagents.timeline.get.response",
  {
    parentAgentId: z.string(),
    subagentId: z.string(),
    provider: AgentProviderSchema.nullable(),
    projection: z.literal("projected").optional(),
    ...pageFields,
    startCursor: AgentTimelineCursorSchema.nullish(),
    endCursor: AgentTimelineCursorSchema.nullish(),
    rows: z.array(
      z.object({
        item: ToldTimelineItemSchema,
        timestamp: z.string(),
        seq,
        /** Absent, like `seqEnd`: the same as `seq`. */
        seqStart: seq.optional(),
        seqEnd: seq.optional(),
        sourceSeqRanges: z.array(SourceSeqRangeSchema).optional(),
      }),
    ),
    error,
  },
);

/**
 * Not used by "upsert", whose descriptor already holds both ids, as `parentAgentId` and `id`.
 */
const subagentUpdateFields = {
  subscriptionId: z.string().optional(),
  parentAgentId: z.string(),
  subagentId: z.string(),
};
/**
 * The payload is a union by `kind`, so it goes to `envelope` as a finished schema. An "upsert"
 * brings the whole descriptor, enough to add a subagent or to replace a known one; "timeline"
 * brings a single item with its position; "remove" brings only ids.
 */
export const ProviderSubagentUpdateMessageSchema = envelope(
  "agent.provider_subagents.update",
  z.discriminatedUnion("kind", [
    z.object({
      subscriptionId: z.string().optional(),
      kind: z.literal("upsert"),
      subagent: ProviderSubagentDescriptorPayloadSchema,
    }),
    z.object({
      ...subagentUpdateFields,
      kind: z.literal("timeline"),
      provider: AgentProviderSchema,
      item: ToldTimelineItemSchema,
      timestamp: z.string(),
      seq,
      epoch: z.string(),
    }),
    z.object({ ...subagentUpdateFields, kind: z.literal("remove") }),
  ]),
);

/** Asks for the conversation up to a position or a message, as one text to start another agent with. */
export const AgentForkContextRequestMessageSchema = request("agent.fork_context.request", {
  agentId: z.string(),
  boundaryCursor: AgentTimelineCursorSchema.optional(),
  boundaryMessageId: z.string().optional(),
});
/**
 * `attachment` may be null, so check it before use. `boundaryMessageId` must be sent even when
 * null, while `boundaryCursor` may be missing altogether.
 */
export const AgentForkContextResponseMessageSchema = response("agent.fork_context.response", {
  agentId: z.string(),
  attachment: TextAttachmentSchema.nullable(),
  itemCount: z.int().min(0),
  boundaryMessageId: z.string().nullable(),
  boundaryCursor: AgentTimelineCursorSchema.nullish(),
  error,
});

/**
 * From client to daemon; `as const` preserves each schema's own type for a union built from the
 * list.
 */
export const timelineInboundMessages = [
  FetchAgentTimelineRequestMessageSchema,
  AgentTimelineSearchRequestMessageSchema,
  AgentTimelineListPromptsRequestMessageSchema,
  AgentTimelineAppendRequestSchema,
  SetAgentTimelineSubscriptionRequestMessageSchema,
  ProviderSubagentListRequestMessageSchema,
  ProviderSubagentTimelineRequestMessageSchema,
  AgentForkContextRequestMessageSchema,
] as const;

/**
 * From daemon to client. The stream message is defined with its events but listed here, as it
 * carries the live side of the same timelines.
 */
export const timelineOutboundMessages = [
  AgentStreamMessageSchema,
  FetchAgentTimelineResponseMessageSchema,
  AgentTimelineSearchResponseMessageSchema,
  AgentTimelineListPromptsResponseMessageSchema,
  AgentTimelineAppendResponseSchema,
  SetAgentTimelineSubscriptionResponseMessageSchema,
  AgentTimelineReplacementMessageSchema,
  ProviderSubagentListResponseMessageSchema,
  ProviderSubagentTimelineResponseMessageSchema,
  ProviderSubagentUpdateMessageSchema,
  AgentForkContextResponseMessageSchema,
] as const;
