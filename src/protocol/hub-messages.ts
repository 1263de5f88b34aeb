import { z } from "zod";
import { AgentSnapshotPayloadSchema } from "./agent-records.ts";
import {
  AgentToolPolicySchema,
  CreateAgentWorktreeTargetSchema,
  McpServerConfigSchema,
} from "./agent-session-config.ts";
import { DaemonPermissionSchema } from "./daemon-config.ts";
import { JsonObjectSchema } from "./json-value.ts";
import { push, request, response } from "./message.ts";
import { AgentStreamEventPayloadSchema } from "./stream-events.ts";

// A hub is a service elsewhere that a daemon can join, and that may then act on the daemon.

const permissions = z.array(DaemonPermissionSchema);
const text = z.string().nullable();

export const HubRelationshipStatusSchema = z.object({
  state: z.enum(["not_connected", "connecting", "connected", "reconnecting", "disconnecting", "revoked"]),
  /** The daemon's id at the hub. */
  daemonId: text,
  hubOrigin: text,
  permissions,
  connectedAt: text,
  lastError: text,
});

const status = HubRelationshipStatusSchema;

export const HubConnectRequestSchema = request("hub.management.daemon.connect.request", {
  hubUrl: z.string(),
  token: z.string(),
  permissions: permissions.default([]),
});
export const HubConnectResponseSchema = response("hub.management.daemon.connect.response", { status });

export const HubGetStatusRequestSchema = request("hub.management.daemon.get_status.request");
export const HubGetStatusResponseSchema = response("hub.management.daemon.get_status.response", { status });

export const HubDisconnectRequestSchema = request("hub.management.daemon.disconnect.request", {
  force: z.boolean().optional(),
});
export const HubDisconnectResponseSchema = response("hub.management.daemon.disconnect.response", {
  status,
  warning: z.string().optional(),
});

export const HubPermissionsUpdateRequestSchema = request("hub.management.daemon.permissions.update.request", {
  grant: permissions.default([]),
  revoke: permissions.default([]),
});
export const HubPermissionsUpdateResponseSchema = response("hub.management.daemon.permissions.update.response", {
  status,
});

// Agents that a hub runs on the daemon; it knows them by an id of its own, `executionId`.

const executionId = z.string();
const subscriptionId = z.string().optional();
const chosenFields = {
  provider: z.string(),
  model: z.string().optional(),
  modeId: z.string().optional(),
  thinkingOptionId: z.string().optional(),
  providerOptions: JsonObjectSchema.optional(),
};

export const HubExecutionControlActionSchema = z.enum(["interrupt", "archive"]);

export const HubExecutionAgentValidationIssueSchema = z.object({
  path: z.array(z.union([z.string(), z.number()])),
  message: z.string(),
});

export const HubExecutionAgentCreateErrorSchema = z.discriminatedUnion("code", [
  z.object({
    code: z.literal("provider_options_invalid"),
    provider: z.string(),
    issues: z.array(HubExecutionAgentValidationIssueSchema),
    message: z.string(),
  }),
  z.object({ code: z.literal("tool_policy_unsupported"), provider: z.string(), message: z.string() }),
  z.object({ code: z.literal("create_failed"), message: z.string() }),
]);

export const HubExecutionAgentCreateRequestSchema = request("hub.execution.agent.create.request", {
  executionId,
  ...chosenFields,
  cwd: z.string(),
  prompt: z.string(),
  workspaceId: z.string().optional(),
  /** By feature id. */
  featureValues: JsonObjectSchema.optional(),
  toolPolicy: AgentToolPolicySchema.optional(),
  env: z.record(z.string(), z.string()).optional(),
  /** By server name. */
  mcpServers: z.record(z.string(), McpServerConfigSchema).optional(),
  worktree: CreateAgentWorktreeTargetSchema.optional(),
});
export const HubExecutionAgentCreateResponseSchema = response("hub.execution.agent.create.response", {
  executionId,
  agentId: text,
  agent: AgentSnapshotPayloadSchema.nullable(),
  success: z.boolean(),
  toolPolicyApplied: z.literal(true).optional(),
  error: HubExecutionAgentCreateErrorSchema.nullable(),
});

export const HubExecutionAgentValidateRequestSchema = request("hub.execution.agent.validate.request", chosenFields);
export const HubExecutionAgentValidateResponseSchema = response("hub.execution.agent.validate.response", {
  valid: z.boolean(),
  issues: z.array(HubExecutionAgentValidationIssueSchema),
  error: text,
});

export const HubExecutionControlRequestSchema = request("hub.execution.control.request", {
  executionId,
  action: HubExecutionControlActionSchema,
});
export const HubExecutionControlResponseSchema = response("hub.execution.control.response", {
  executionId,
  action: HubExecutionControlActionSchema,
  success: z.boolean(),
  error: text,
});

export const HubExecutionAgentUpdateSchema = push("hub.execution.agent.update", {
  subscriptionId,
  executionId,
  agentId: z.string(),
  agent: AgentSnapshotPayloadSchema,
});
export const HubExecutionAgentStreamSchema = push("hub.execution.agent.stream", {
  subscriptionId,
  executionId,
  agentId: z.string(),
  event: AgentStreamEventPayloadSchema,
});

const executionOutboundMessages = [
  HubExecutionAgentCreateResponseSchema,
  HubExecutionAgentValidateResponseSchema,
  HubExecutionControlResponseSchema,
  HubExecutionAgentUpdateSchema,
  HubExecutionAgentStreamSchema,
] as const;
export const HubExecutionOutboundMessageSchema = z.discriminatedUnion("type", executionOutboundMessages);
export type HubExecutionOutboundMessage = z.infer<typeof HubExecutionOutboundMessageSchema>;

export class HubMessageCorrelationError extends Error {
  override readonly name = "HubMessageCorrelationError";

  constructor(type: string) {
    super(`Hub message ${type} has mismatched agent correlation`);
  }
}

/** Throws when the message breaks its schema, and when the agent in it is not the one that it names. */
export function parseHubExecutionOutboundMessage(message: unknown): HubExecutionOutboundMessage {
  const parsed = HubExecutionOutboundMessageSchema.parse(message);
  const { payload } = parsed;
  if ("agent" in payload && payload.agent && payload.agentId !== null && payload.agent.id !== payload.agentId) {
    throw new HubMessageCorrelationError(parsed.type);
  }
  return parsed;
}

export const hubInboundMessages = [
  HubConnectRequestSchema,
  HubGetStatusRequestSchema,
  HubDisconnectRequestSchema,
  HubPermissionsUpdateRequestSchema,
  HubExecutionAgentCreateRequestSchema,
  HubExecutionAgentValidateRequestSchema,
  HubExecutionControlRequestSchema,
] as const;

export const hubOutboundMessages = [
  HubConnectResponseSchema,
  HubGetStatusResponseSchema,
  HubDisconnectResponseSchema,
  HubPermissionsUpdateResponseSchema,
  ...executionOutboundMessages,
] as const;
