import { z } from "zod";
import { agentInboundMessages, agentOutboundMessages } from "./agent-messages.ts";
import { checkoutInboundMessages, checkoutOutboundMessages } from "./checkout-messages.ts";
import { connectionInboundMessages, connectionOutboundMessages } from "./connection-messages.ts";
import { fileInboundMessages, fileOutboundMessages } from "./file-messages.ts";
import { projectInboundMessages, projectOutboundMessages } from "./project-messages.ts";
import { pullRequestInboundMessages, pullRequestOutboundMessages } from "./pull-request-messages.ts";
import { timelineInboundMessages, timelineOutboundMessages } from "./timeline-messages.ts";
import { workspaceInboundMessages, workspaceOutboundMessages } from "./workspace-messages.ts";

/** In place of a list of every type there is. */
const unknownType = { error: "No known message" };

const inboundMessages = [
  ...agentInboundMessages,
  ...checkoutInboundMessages,
  ...connectionInboundMessages,
  ...fileInboundMessages,
  ...projectInboundMessages,
  ...pullRequestInboundMessages,
  ...timelineInboundMessages,
  ...workspaceInboundMessages,
] as const;
/** Every message that a client may send in a session. */
export const SessionInboundMessageSchema = z.discriminatedUnion("type", inboundMessages, unknownType);
export type SessionInboundMessage = z.infer<typeof SessionInboundMessageSchema>;

const outboundMessages = [
  ...agentOutboundMessages,
  ...checkoutOutboundMessages,
  ...connectionOutboundMessages,
  ...fileOutboundMessages,
  ...projectOutboundMessages,
  ...pullRequestOutboundMessages,
  ...timelineOutboundMessages,
  ...workspaceOutboundMessages,
] as const;
/** Every message that a daemon may send in a session. */
export const SessionOutboundMessageSchema = z.discriminatedUnion("type", outboundMessages, unknownType);
export type SessionOutboundMessage = z.infer<typeof SessionOutboundMessageSchema>;
