import { inOneTab } from "@/device/in-one-tab";
import { flushDraftPersistStorage } from "../drafts/draft-store.ts";
import { keepBeforeDrafts } from "../drafts/text-moves.ts";
import { isEchoOf } from "../message-submissions.ts";
import { sessionStore } from "../session-store.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import { keepMessage } from "./kept-messages.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { describeSentMessage, type SentMessage } from "./sent-message.ts";
import { settleMessage, type EncodeImages, type MessageClient, type TakeBack } from "./settle-message.ts";

export interface AgentMessageDispatch extends Omit<SentMessage, "clientMessageId" | "sentAt" | "sentAfter"> {
  /** A fresh one when left out. */
  clientMessageId?: string;
  client: MessageClient;
  encodeImages: EncodeImages;
  takeBack: TakeBack;
}

/**
 * Sends a message, which is on screen at once. Resolves when the agent has it, however often the line is lost until
 * then, and fails when it does not have it and the text is back.
 */
export async function dispatchComposerAgentMessage({
  client,
  encodeImages,
  takeBack,
  clientMessageId = generateMessageId(),
  ...content
}: AgentMessageDispatch): Promise<void> {
  const { serverId, agentId } = content;
  const session = sessionStore.getState().sessions.get(serverId);
  const entries = session?.agentTimelineRecords.get(agentId)?.entries;
  if (entries?.some(({ item }) => isEchoOf(item, clientMessageId))) return; // Another tab has sent the message.
  const held = session?.agentTimelineCursor.get(agentId);
  const message: SentMessage = {
    ...content,
    clientMessageId,
    sentAt: Date.now(),
    sentAfter: held && { epoch: held.epoch, endSeq: held.endSeq },
  };
  createMessageSubmissionWriter(serverId).begin(agentId, describeSentMessage(message));
  // At once: the page may be gone before its turn has come.
  const kept = keepBeforeDrafts(keepMessage(message));
  void flushDraftPersistStorage();
  return inOneTab(message.clientMessageId, async () => {
    await kept;
    await settleMessage(message, { encodeImages, client, takeBack });
  });
}
