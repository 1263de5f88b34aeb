import { z } from "zod";
import { agentInboundMessages, agentOutboundMessages } from "./agent-messages.ts";
import { agentSkillInboundMessages, agentSkillOutboundMessages } from "./agent-skills.ts";
import { browserInboundMessages, browserOutboundMessages } from "./browser-automation.ts";
import { chatRoomInboundMessages, chatRoomOutboundMessages } from "./chat-room-messages.ts";
import { checkoutInboundMessages, checkoutOutboundMessages } from "./checkout-messages.ts";
import { connectionInboundMessages, connectionOutboundMessages } from "./connection-messages.ts";
import { daemonInboundMessages, daemonOutboundMessages } from "./daemon-messages.ts";
import { fileInboundMessages, fileOutboundMessages } from "./file-messages.ts";
import { hubInboundMessages, hubOutboundMessages } from "./hub-messages.ts";
import { loopInboundMessages, loopOutboundMessages } from "./loop-messages.ts";
import { pluginInboundMessages, pluginOutboundMessages } from "./plugin-messages.ts";
import { projectInboundMessages, projectOutboundMessages } from "./project-messages.ts";
import { providerInboundMessages, providerOutboundMessages } from "./provider-messages.ts";
import { pullRequestInboundMessages, pullRequestOutboundMessages } from "./pull-request-messages.ts";
import { scheduleInboundMessages, scheduleOutboundMessages } from "./schedule-messages.ts";
import { terminalInboundMessages, terminalOutboundMessages } from "./terminal-messages.ts";
import { timelineInboundMessages, timelineOutboundMessages } from "./timeline-messages.ts";
import { voiceInboundMessages, voiceOutboundMessages } from "./voice-messages.ts";
import { workspaceInboundMessages, workspaceOutboundMessages } from "./workspace-messages.ts";

/** In place of a list of every type there is. */
const unknownType = { error: "No known message" };

const inboundMessages = [
  ...agentInboundMessages,
  ...agentSkillInboundMessages,
  ...browserInboundMessages,
  ...chatRoomInboundMessages,
  ...checkoutInboundMessages,
  ...connectionInboundMessages,
  ...daemonInboundMessages,
  ...fileInboundMessages,
  ...hubInboundMessages,
  ...loopInboundMessages,
  ...pluginInboundMessages,
  ...projectInboundMessages,
  ...providerInboundMessages,
  ...pullRequestInboundMessages,
  ...scheduleInboundMessages,
  ...terminalInboundMessages,
  ...timelineInboundMessages,
  ...voiceInboundMessages,
  ...workspaceInboundMessages,
] as const;
/** Every message that a client may send in a session. */
export const SessionInboundMessageSchema = z.discriminatedUnion("type", inboundMessages, unknownType);
export type SessionInboundMessage = z.infer<typeof SessionInboundMessageSchema>;

const outboundMessages = [
  ...agentOutboundMessages,
  ...agentSkillOutboundMessages,
  ...browserOutboundMessages,
  ...chatRoomOutboundMessages,
  ...checkoutOutboundMessages,
  ...connectionOutboundMessages,
  ...daemonOutboundMessages,
  ...fileOutboundMessages,
  ...hubOutboundMessages,
  ...loopOutboundMessages,
  ...pluginOutboundMessages,
  ...projectOutboundMessages,
  ...providerOutboundMessages,
  ...pullRequestOutboundMessages,
  ...scheduleOutboundMessages,
  ...terminalOutboundMessages,
  ...timelineOutboundMessages,
  ...voiceOutboundMessages,
  ...workspaceOutboundMessages,
] as const;
/** Every message that a daemon may send in a session. */
export const SessionOutboundMessageSchema = z.discriminatedUnion("type", outboundMessages, unknownType);
export type SessionOutboundMessage = z.infer<typeof SessionOutboundMessageSchema>;
