import { z } from "zod";
import { envelope, request, response } from "./message.ts";

export const PingMessageSchema = request("ping", { clientSentAt: z.int().optional() });
export const PongMessageSchema = response("pong", {
  clientSentAt: z.int().optional(),
  serverReceivedAt: z.int(),
  serverSentAt: z.int(),
});

/** Answers a request of any type that failed. */
export const RpcErrorMessageSchema = response("rpc_error", {
  requestType: z.string().optional(),
  error: z.string(),
  code: z.string().optional(),
});

/** Carries payloads of many kinds; the code that expects one reads the payload against that one's schema. */
export const StatusMessageSchema = envelope("status", z.looseObject({ status: z.string() }));

/** The types of the pushes that a client can ask for; a "status" push counts by its `status`. */
export const SessionEventSubscriptionSchema = z.enum([
  "project.update",
  "providers_snapshot_update",
  "agent_attention_required",
  "agent_permission_request",
  "agent_permission_resolved",
  "checkout_status_update",
  "script_status_update",
  "workspace_setup_progress",
  "agent.provider_subagents.update",
  "terminal_attention_required",
  "status.server_info",
  "status.daemon_config_changed",
  "status.plugin_catalog_changed",
  "status.plugin_settings_changed",
  "activity_log",
  "hub.execution.agent.update",
  "hub.execution.agent.stream",
]);
export type SessionEventSubscription = z.infer<typeof SessionEventSubscriptionSchema>;

export const SessionEventsSetSubscriptionRequestSchema = request("session.events.set_subscription.request", {
  events: z.array(SessionEventSubscriptionSchema),
  /** True on the one subscription of a host whose events become notifications. */
  notifications: z.boolean().optional(),
});
export const SessionEventsSetSubscriptionResponseSchema = response("session.events.set_subscription.response", {
  subscriptionId: z.string().optional(),
});

export const SubscriptionReleaseRequestSchema = request("subscription.release.request", {
  subscriptionId: z.string(),
});
export const SubscriptionReleaseResponseSchema = response("subscription.release.response", {
  subscriptionId: z.string(),
});

/** What the user is looking at. Has no answer. */
export const ClientHeartbeatMessageSchema = z.object({
  type: z.literal("client_heartbeat"),
  deviceType: z.enum(["web", "mobile"]),
  focusedAgentId: z.string().nullable(),
  focusedTerminalId: z.string().nullable().default(null),
  lastActivityAt: z.string(),
  appVisible: z.boolean(),
  appVisibilityChangedAt: z.string().optional(),
});

export const connectionInboundMessages = [
  PingMessageSchema,
  ClientHeartbeatMessageSchema,
  SessionEventsSetSubscriptionRequestSchema,
  SubscriptionReleaseRequestSchema,
] as const;

export const connectionOutboundMessages = [
  PongMessageSchema,
  RpcErrorMessageSchema,
  StatusMessageSchema,
  SessionEventsSetSubscriptionResponseSchema,
  SubscriptionReleaseResponseSchema,
] as const;
