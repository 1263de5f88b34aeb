import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import type { AgentImage } from "../../protocol/agent-attachments.ts";
import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { AttachmentMetadata } from "../attachment-metadata.ts";
import type { ComposerAttachment } from "../composer-attachment.ts";
import { sessionStore } from "../session-store.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import { createUserMessage } from "../timeline/user-message.ts";
import { hasMessageArrived } from "./has-message-arrived.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { resolveComposerAttachmentSubmitFormat, splitComposerAttachmentsForSubmit } from "./sent-attachments.ts";

export interface AgentMessageDispatch {
  client: Pick<DaemonClient, "sendAgentMessage" | "isConnected">;
  serverId: string;
  agentId: string;
  text: string;
  attachments: readonly ComposerAttachment[];
  /** Reads the images from where this device keeps them. */
  encodeImages: (images: AttachmentMetadata[]) => Promise<AgentImage[] | undefined>;
  /** What becomes of the turn that the agent is in: it goes on with the message, or gives way to it. */
  activeTurnBehavior?: "steer" | "interrupt";
  activeTurnId?: string | undefined;
}

/**
 * Sends a message, which is on screen at once. When that fails it is taken back, and the caller has to keep the text.
 * While the line is lost before the answer came, it stays: whether that is a failure shows when the host is back.
 */
export async function dispatchComposerAgentMessage({
  client,
  serverId,
  agentId,
  text,
  attachments: composed,
  encodeImages,
  activeTurnBehavior,
  activeTurnId,
}: AgentMessageDispatch): Promise<void> {
  const { serverInfo } = sessionStore.getState().sessions.get(serverId) ?? {};
  const supportsForgeAttachments = hostSupportsFeature(serverInfo, "forgeSearch");
  const format = resolveComposerAttachmentSubmitFormat({ supportsForgeAttachments });
  const { images, attachments } = splitComposerAttachmentsForSubmit(composed, { format });
  const submission = createMessageSubmissionWriter(serverId);
  const clientMessageId = generateMessageId();
  const turnId = activeTurnBehavior === "steer" && activeTurnId ? { turnId: activeTurnId } : {};
  const message = { clientMessageId, text, timestamp: new Date(), images, attachments, ...turnId };
  const sentAfter = sessionStore.getState().sessions.get(serverId)?.agentTimelineCursor.get(agentId);
  let isOnItsWay = false;
  submission.begin(agentId, createUserMessage(message));
  try {
    const encodedImages = (await encodeImages(images)) ?? [];
    isOnItsWay = client.isConnected;
    await client.sendAgentMessage(agentId, text, {
      messageId: clientMessageId,
      ...(activeTurnBehavior && { activeTurnBehavior }),
      images: encodedImages,
      attachments,
    });
  } catch (error) {
    const isUncertain = isOnItsWay && error instanceof DaemonConnectionError;
    if (!isUncertain || !(await hasMessageArrived({ serverId, agentId, clientMessageId, sentAfter }))) {
      submission.reject(agentId, clientMessageId);
      throw error;
    }
  }
  submission.accept(agentId, clientMessageId);
}
