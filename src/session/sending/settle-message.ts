import { i18n } from "@/i18n/i18n";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError, RequestNotSentError } from "../../client/errors.ts";
import type { AgentImage } from "../../protocol/agent-attachments.ts";
import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { AttachmentMetadata } from "../attachment-metadata.ts";
import { sessionStore } from "../session-store.ts";
import { isInTimeline, isLastInTimeline } from "./find-in-timeline.ts";
import { forgetMessage, keepMessage, readKeptMessages } from "./kept-messages.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { saveMovedTexts } from "./save-moved-texts.ts";
import { splitSentAttachments, type SentMessage } from "./sent-message.ts";
import { whenHostIsOnline } from "./wait-for-host.ts";

/** Reads images from where this device keeps them. */
export type EncodeImages = (images: AttachmentMetadata[]) => Promise<AgentImage[] | undefined>;
export type MessageClient = Pick<DaemonClient, "sendAgentMessage" | "cancelAgent">;

/** An older host may still be at work on a message that came over the line that was lost. */
const SLOW_HOST_MS = 10_000;

/** Whether the host takes a message once however often it gets it, and answers each time as it did the first time. */
function ignoresKnownMessages(client: DaemonClient): boolean {
  return hostSupportsFeature(client.getLastServerInfoMessage(), "messageReceipts");
}

/**
 * Puts what was typed back to where the person can send it again, and notes the ids of `listReturned` there. The
 * message's images are kept until that is done.
 */
export type TakeBack = (message: SentMessage, error: unknown) => unknown;

/** All that a message was known by on this device. */
export type SentMessageIds = Pick<SentMessage, "clientMessageId" | "queuedId">;
export const listReturned = ({ clientMessageId, queuedId }: SentMessageIds): string[] =>
  queuedId === undefined ? [clientMessageId] : [clientMessageId, queuedId];

/**
 * Brings a message that is on screen as being sent to its end. Fails only when its agent does not have it, and not
 * before the text has been taken back. Without a `client`, the host may have the message already.
 */
export async function settleMessage(
  message: SentMessage,
  { takeBack, ...way }: { takeBack: TakeBack; encodeImages: EncodeImages; client?: MessageClient },
): Promise<void> {
  try {
    await bringToHost(message, way);
  } catch (error) {
    await takeBack(message, error);
    await end(message);
    throw error;
  }
  await end(message);
}

/**
 * The stored message is removed last. Should the app end before the text is stored in its new place, the next start
 * needs the message to tell where the text belongs.
 */
async function end(message: SentMessage): Promise<void> {
  await saveMovedTexts();
  await forgetMessage(message);
}

async function bringToHost(
  message: SentMessage,
  { encodeImages, client }: { encodeImages: EncodeImages; client?: MessageClient },
): Promise<void> {
  const { serverId, agentId, clientMessageId } = message;
  const submission = createMessageSubmissionWriter(serverId);
  const send = createSend(message, encodeImages);
  try {
    const isTaken = client && (await isAnswered(send(client)));
    if (!isTaken) await deliver(message, send);
    submission.accept(agentId, clientMessageId);
  } catch (error) {
    submission.reject(agentId, clientMessageId);
    throw error;
  }
}

type Send = (client: MessageClient) => Promise<void>;

function createSend(message: SentMessage, encodeImages: EncodeImages): Send {
  const { agentId, clientMessageId, text, activeTurnBehavior } = message;
  let encoded: ReturnType<EncodeImages> | undefined;
  return async (client) => {
    const { images, attachments } = splitSentAttachments(message);
    encoded ??= encodeImages(images);
    const options = {
      messageId: clientMessageId,
      ...(activeTurnBehavior && { activeTurnBehavior }),
      images: (await encoded) ?? [],
      attachments,
    };
    const sending = client.sendAgentMessage(agentId, text, options);
    // The stop that the person pressed came before the message. Right behind it another one ends what it sets off.
    const isStopLost = isStopped(message) && losesStop(client, agentId);
    await sending;
    if (await isStopLost) throw new DaemonConnectionError("The line was lost before the agent was stopped");
  };
}

async function losesStop(client: MessageClient, agentId: string): Promise<boolean> {
  try {
    await client.cancelAgent(agentId);
    return false;
  } catch (error) {
    console.error("[Sending] A stop failed:", error);
    return error instanceof DaemonConnectionError;
  }
}

function isStopped(message: SentMessage): boolean {
  return message.isStopped === true || isBeingStopped(message);
}

function isBeingStopped({ serverId, agentId, clientMessageId }: SentMessage): boolean {
  const submissions = sessionStore.getState().sessions.get(serverId)?.messageSubmissions.get(agentId);
  const submission = submissions?.find((each) => each.clientMessageId === clientMessageId);
  return submission?.status === "sending" && submission.isStopped === true;
}

/** Should the app end before these are settled, its next start knows that the person has stopped them. */
export async function keepStops(): Promise<void> {
  const messages = await readKeptMessages().catch(() => []); // Then the stop counts for as long as the app is open.
  for (const message of messages) if (isBeingStopped(message)) void keepMessage({ ...message, isStopped: true });
}

/** False when the answer got lost. Fails when the host said no, and when the message never left this device. */
async function isAnswered(sending: Promise<void>): Promise<boolean> {
  try {
    await sending;
    return true;
  } catch (error) {
    if (error instanceof DaemonConnectionError && !(error instanceof RequestNotSentError)) return false;
    throw error;
  }
}

/** Brings a message that its host may have already to an end, for as long as that takes. */
async function deliver(message: SentMessage, send: Send): Promise<void> {
  for (;;) {
    const client = await whenHostIsOnline(message.serverId);
    if (!client) throw new Error(i18n.t("composer.errors.failedToSend"));
    try {
      if (isStopped(message)) return await stopLate(client, message);
      return await (ignoresKnownMessages(client) ? send(client) : find(client, message));
    } catch (error) {
      if (!(error instanceof DaemonConnectionError)) throw error;
    }
  }
}

/**
 * The line was lost when the person had just stopped the agent. So the message is not sent again, and the stop counts only
 * while the agent has been told nothing else: it was not meant for that.
 */
async function stopLate(client: DaemonClient, message: SentMessage): Promise<void> {
  await find(client, message);
  const found = await client.fetchAgent(message.agentId);
  if (!found || !(await isLastInTimeline(client, message))) return;
  await client.cancelAgent(message.agentId, found.agent.lastUserMessageAt);
}

/** Fails when the host does not have the message. An older one would take it twice, so it is not sent again. */
async function find(client: DaemonClient, message: SentMessage): Promise<void> {
  if (await isInTimeline(client, message)) return;
  await new Promise<void>((resolve) => setTimeout(resolve, SLOW_HOST_MS));
  if (!(await isInTimeline(client, message))) throw new Error(i18n.t("composer.errors.messageLost"));
}
