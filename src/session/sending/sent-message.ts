import { z } from "zod";
import { hostSupportsFeature } from "../../protocol/server-info.ts";
import { ComposerAttachmentSchema } from "../composer-attachment.ts";
import { EmptiedDraftSchema } from "../drafts/text-moves.ts";
import { readableList } from "../readable-list.ts";
import { sessionStore } from "../session-store.ts";
import type { UserMessageItem } from "../timeline/stream-item.ts";
import { createUserMessage } from "../timeline/user-message.ts";
import { resolveComposerAttachmentSubmitFormat, splitComposerAttachmentsForSubmit } from "./sent-attachments.ts";

/** A message as it left the composer. The device keeps it until it is known what became of it. */
export const SentMessageSchema = z.object({
  serverId: z.string(),
  agentId: z.string(),
  /** Under which the host knows the message, however often it is sent. */
  clientMessageId: z.string(),
  text: z.string(),
  attachments: readableList(ComposerAttachmentSchema),
  /** What becomes of the turn that the agent is in: it goes on with the message, or gives way to it. */
  activeTurnBehavior: z.enum(["steer", "interrupt"]).optional(),
  activeTurnId: z.string().optional(),
  /** In ms since the epoch, by this device's clock. */
  sentAt: z.number(),
  /** What was held of the agent's timeline then: the message stands further down. */
  sentAfter: z.object({ epoch: z.string(), endSeq: z.number() }).optional(),
  /** The draft that it was written in. */
  emptied: EmptiedDraftSchema.optional(),
  /** The person has stopped the agent since. */
  isStopped: z.boolean().optional(),
  /** The id under which it has waited for its agent. */
  queuedId: z.string().optional(),
});
export type SentMessage = z.infer<typeof SentMessageSchema>;

/** Images, which still have to be read, and all the rest as the host takes it. */
export function splitSentAttachments({ serverId, attachments }: Pick<SentMessage, "serverId" | "attachments">) {
  const { serverInfo } = sessionStore.getState().sessions.get(serverId) ?? {};
  const supportsForgeAttachments = hostSupportsFeature(serverInfo, "forgeSearch");
  const format = resolveComposerAttachmentSubmitFormat({ supportsForgeAttachments });
  return splitComposerAttachmentsForSubmit(attachments, { format });
}

/** The message as the conversation shows it until its host does. */
export function describeSentMessage(message: SentMessage): UserMessageItem {
  const { clientMessageId, text, sentAt, activeTurnBehavior, activeTurnId } = message;
  return createUserMessage({
    clientMessageId,
    text,
    timestamp: new Date(sentAt),
    ...splitSentAttachments(message),
    ...(activeTurnBehavior === "steer" && activeTurnId && { turnId: activeTurnId }),
  });
}
