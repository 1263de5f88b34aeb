/*
 * Joins the message families of the protocol into two unions, one for what a client sends and one
 * for what a daemon sends. Each family module supplies an inbound and an outbound list; the arrays
 * here wrap these lists in functions, and unionOfFamilies makes one schema out of each array. The
 * inferred types follow from the same arrays, so a family added there reaches both the parsing and
 * the types. The arrays are exported as well, which lets the families be listed without the
 * unions.
 */
import type { z } from "zod";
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
import { unionOfFamilies } from "./message-families.ts";
import { pluginInboundMessages, pluginOutboundMessages } from "./plugin-messages.ts";
import { projectInboundMessages, projectOutboundMessages } from "./project-messages.ts";
import { providerInboundMessages, providerOutboundMessages } from "./provider-messages.ts";
import { pullRequestInboundMessages, pullRequestOutboundMessages } from "./pull-request-messages.ts";
import { scheduleInboundMessages, scheduleOutboundMessages } from "./schedule-messages.ts";
import { terminalInboundMessages, terminalOutboundMessages } from "./terminal-messages.ts";
import { timelineInboundMessages, timelineOutboundMessages } from "./timeline-messages.ts";
import { voiceInboundMessages, voiceOutboundMessages } from "./voice-messages.ts";
import { workspaceInboundMessages, workspaceOutboundMessages } from "./workspace-messages.ts";

// The families that a start waits for come first: they are built in this order, as far as messages ask for them.

export const inboundFamilies = [
  () => connectionInboundMessages,
  () => workspaceInboundMessages,
  () => pluginInboundMessages,
  () => projectInboundMessages,
  () => agentInboundMessages,
  () => timelineInboundMessages,
  () => providerInboundMessages,
  () => checkoutInboundMessages,
  () => terminalInboundMessages,
  () => fileInboundMessages,
  () => pullRequestInboundMessages,
  () => daemonInboundMessages,
  () => voiceInboundMessages,
  () => browserInboundMessages,
  () => agentSkillInboundMessages,
  () => scheduleInboundMessages,
  () => loopInboundMessages,
  () => chatRoomInboundMessages,
  () => hubInboundMessages,
] as const;
/** Every message that a client may send in a session. */
export const SessionInboundMessageSchema = unionOfFamilies(inboundFamilies);
/**
 * Inferred from the schema, so a new message in a family widens this type with no edit here.
 */
export type SessionInboundMessage = z.infer<typeof SessionInboundMessageSchema>;

/**
 * Holds the same nineteen families in the same order as the inbound array. A new family has to be
 * entered in both, as nothing here links the two. The arrow functions put off reading the imported
 * lists until a family is called for, and as const keeps the exact type of each entry for the
 * inference below.
 */
export const outboundFamilies = [
  () => connectionOutboundMessages,
  () => workspaceOutboundMessages,
  () => pluginOutboundMessages,
  () => projectOutboundMessages,
  () => agentOutboundMessages,
  () => timelineOutboundMessages,
  () => providerOutboundMessages,
  () => checkoutOutboundMessages,
  () => terminalOutboundMessages,
  () => fileOutboundMessages,
  () => pullRequestOutboundMessages,
  () => daemonOutboundMessages,
  () => voiceOutboundMessages,
  () => browserOutboundMessages,
  () => agentSkillOutboundMessages,
  () => scheduleOutboundMessages,
  () => loopOutboundMessages,
  () => chatRoomOutboundMessages,
  () => hubOutboundMessages,
] as const;
/** Every message that a daemon may send in a session. */
export const SessionOutboundMessageSchema = unionOfFamilies(outboundFamilies);
/**
 * Code that switches over type can narrow to a single message, since each one has its own literal
 * there.
 */
export type SessionOutboundMessage = z.infer<typeof SessionOutboundMessageSchema>;
