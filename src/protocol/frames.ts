import { z } from "zod";
import { BrowserAutomationHostCapabilitySchema } from "./browser-automation.ts";
import { SessionInboundMessageSchema, SessionOutboundMessageSchema } from "./session-messages.ts";
import { CLIENT_CAPS } from "./wire/client-capabilities.ts";

const flag = z.boolean().optional();

/** Open: newer clients announce more than this. */
export const ClientCapabilitiesSchema = z.looseObject({
  voice: flag,
  pushNotifications: flag,
  [CLIENT_CAPS.helloRejection]: flag,
  [CLIENT_CAPS.explicitEventSubscriptions]: flag,
  [CLIENT_CAPS.allProviders]: flag,
  [CLIENT_CAPS.reasoningMergeEnum]: flag,
  [CLIENT_CAPS.selectiveAgentTimeline]: flag,
  [CLIENT_CAPS.customModeIcons]: flag,
  [CLIENT_CAPS.terminalReflowableSnapshot]: flag,
  [CLIENT_CAPS.providerSubagents]: flag,
  [CLIENT_CAPS.projectUpdates]: flag,
  [CLIENT_CAPS.compactProviderSnapshots]: flag,
  [CLIENT_CAPS.providerSnapshotReferences]: flag,
  [CLIENT_CAPS.timelineReplacementInvalidation]: flag,
  [CLIENT_CAPS.timelineNotifications]: flag,
  [CLIENT_CAPS.browserHost]: BrowserAutomationHostCapabilitySchema.optional(),
});
export type ClientCapabilities = z.infer<typeof ClientCapabilitiesSchema>;

/** The first frame on every transport. */
export const WSHelloMessageSchema = z.object({
  type: z.literal("hello"),
  clientId: z.string().min(1),
  clientType: z.enum(["mobile", "browser", "cli", "mcp", "hub"]),
  protocolVersion: z.int(),
  auth: z
    .discriminatedUnion("kind", [
      z.object({ kind: z.literal("password"), password: z.string() }),
      z.object({ kind: z.literal("localCredential"), token: z.string() }),
    ])
    .optional(),
  appVersion: z.string().optional(),
  capabilities: ClientCapabilitiesSchema.optional(),
});
export type WSHelloMessage = z.infer<typeof WSHelloMessageSchema>;

export const WSHelloRejectedMessageSchema = z.object({
  type: z.literal("hello.rejected"),
  reason: z.enum(["password_required", "incorrect_password", "incompatible_protocol"]),
  accepts: z.array(z.literal("password")),
});
export type WSHelloRejectedMessage = z.infer<typeof WSHelloRejectedMessageSchema>;

export const WSPingMessageSchema = z.object({ type: z.literal("ping") });
export const WSPongMessageSchema = z.object({ type: z.literal("pong") });
export const WSRecordingStateMessageSchema = z.object({
  type: z.literal("recording_state"),
  isRecording: z.boolean(),
});
export const WSSessionInboundSchema = z.object({
  type: z.literal("session"),
  message: SessionInboundMessageSchema,
});
export const WSSessionOutboundSchema = z.object({
  type: z.literal("session"),
  message: SessionOutboundMessageSchema,
});

/** A text frame from client to daemon. */
export const WSInboundMessageSchema = z.discriminatedUnion("type", [
  WSPingMessageSchema,
  WSHelloMessageSchema,
  WSRecordingStateMessageSchema,
  WSSessionInboundSchema,
]);

/** A text frame from daemon to client. */
export const WSOutboundMessageSchema = z.discriminatedUnion("type", [
  WSPongMessageSchema,
  WSSessionOutboundSchema,
  WSHelloRejectedMessageSchema,
]);
export type WSOutboundMessage = z.infer<typeof WSOutboundMessageSchema>;

export type FrameValidation = { success: true; data: WSOutboundMessage } | { success: false; error: Error };

/** Never throws. The error names the first problems in a line and repeats nothing that was received. */
export function validateWSOutboundMessage(value: unknown): FrameValidation {
  const result = WSOutboundMessageSchema.safeParse(value);
  if (result.success) return result;
  const problems = result.error.issues
    .slice(0, 3)
    .map(({ path, message }) => `${path.join(".") || "frame"}: ${message}`);
  return { success: false, error: new Error(problems.join("; ")) };
}

export function wrapSessionMessage<Message extends { type: string }>(message: Message) {
  return { type: "session" as const, message };
}
