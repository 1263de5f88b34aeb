import { z } from "zod";
import { AgentPermissionRequestPayloadSchema, AgentPermissionResponseSchema } from "./agent-permissions.ts";
import { AgentAttentionReasonSchema, AgentUsageSchema } from "./agent-records.ts";
import { push } from "./message.ts";
import { AgentProviderSchema } from "./provider-records.ts";
import { ToldTimelineItemSchema } from "./timeline-items.ts";

const provider = AgentProviderSchema;
const turnId = z.string().optional();

/** An agent needs the user; the fields are those of the event and of the push alike. */
export const agentAttentionFields = {
  reason: AgentAttentionReasonSchema,
  timestamp: z.string(),
  shouldNotify: z.boolean(),
  /** The notice as it is shown; a tap on it goes where `data` says. */
  notification: z
    .object({
      title: z.string(),
      body: z.string(),
      data: z.object({
        serverId: z.string(),
        workspaceId: z.string().optional(),
        agentId: z.string(),
        reason: AgentAttentionReasonSchema,
      }),
    })
    .optional(),
};

/** One thing that happens to an agent. */
export const AgentStreamEventPayloadSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("thread_started"), sessionId: z.string(), provider }),
  z.object({ type: z.literal("turn_started"), provider, turnId }),
  z.object({ type: z.literal("turn_completed"), provider, turnId, usage: AgentUsageSchema.optional() }),
  z.object({
    type: z.literal("turn_failed"),
    provider,
    turnId,
    error: z.string(),
    code: z.string().optional(),
    diagnostic: z.string().optional(),
  }),
  z.object({ type: z.literal("turn_canceled"), provider, turnId, reason: z.string() }),
  z.object({ type: z.literal("timeline"), provider, item: ToldTimelineItemSchema, turnId }),
  z.object({ type: z.literal("permission_requested"), provider, request: AgentPermissionRequestPayloadSchema }),
  z.object({
    type: z.literal("permission_resolved"),
    provider,
    requestId: z.string(),
    resolution: AgentPermissionResponseSchema,
  }),
  z.object({ type: z.literal("attention_required"), provider, ...agentAttentionFields }),
]);
export type AgentStreamEvent = z.infer<typeof AgentStreamEventPayloadSchema>;

export const AgentStreamMessageSchema = push("agent_stream", {
  subscriptionId: z.string().optional(),
  agentId: z.string(),
  event: AgentStreamEventPayloadSchema,
  timestamp: z.string(),
  /** With `epoch`, the event's position in the agent's timeline. */
  seq: z.int().min(0).optional(),
  epoch: z.string().optional(),
});
export type AgentStreamMessage = z.infer<typeof AgentStreamMessageSchema>;
