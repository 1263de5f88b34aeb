import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";
import { AgentProviderSchema } from "./provider-records.ts";
import { ToolCallDetailSchema, toUnclassifiedDetail } from "./tool-call-detail.ts";

/** An answer button that the daemon offers. */
export const AgentPermissionActionSchema = z.object({
  id: z.string(),
  label: z.string(),
  behavior: z.enum(["allow", "deny"]),
  variant: z.enum(["primary", "secondary", "danger"]).optional(),
  intent: z.enum(["implement", "implement_resume", "dismiss"]).optional(),
});
export type AgentPermissionAction = z.infer<typeof AgentPermissionActionSchema>;

/** A permission rule in the provider's own form. */
const AgentPermissionUpdateSchema = JsonObjectSchema;

/** A question that an agent is blocked on. */
export const AgentPermissionRequestPayloadSchema = z.object({
  /** Answers quote it as their `requestId`. */
  id: z.string(),
  provider: AgentProviderSchema,
  name: z.string(),
  /** A kind that only newer hosts know is shown like any other request. */
  kind: z.enum(["tool", "plan", "question", "mode", "other"]).catch("other"),
  title: z.string().optional(),
  description: z.string().optional(),
  input: JsonObjectSchema.optional(),
  /**
   * Details of an unknown kind are accepted too: otherwise a question about a new tool could not be answered, and the
   * agent that asks it would be missing from the lists.
   */
  detail: z.union([ToolCallDetailSchema, JsonObjectSchema.transform(toUnclassifiedDetail)]).optional(),
  /** Rules that the provider proposes to remember. */
  suggestions: z.array(AgentPermissionUpdateSchema).optional(),
  actions: z.array(AgentPermissionActionSchema).optional(),
  metadata: JsonObjectSchema.optional(),
});
export type AgentPermissionRequest = z.infer<typeof AgentPermissionRequestPayloadSchema>;

export const AgentPermissionResponseSchema = z.discriminatedUnion("behavior", [
  z.object({
    behavior: z.literal("allow"),
    selectedActionId: z.string().optional(),
    updatedInput: JsonObjectSchema.optional(),
    updatedPermissions: z.array(AgentPermissionUpdateSchema).optional(),
  }),
  z.object({
    behavior: z.literal("deny"),
    selectedActionId: z.string().optional(),
    message: z.string().optional(),
    /** Also stop the turn. */
    interrupt: z.boolean().optional(),
  }),
]);
export type AgentPermissionResponse = z.infer<typeof AgentPermissionResponseSchema>;
