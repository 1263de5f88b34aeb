import { createDeferred } from "@/base/deferred";
import { inOneTab } from "@/device/in-one-tab";
import { flushDraftPersistStorage } from "../drafts/draft-store.ts";
import { sessionStore } from "../session-store.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import { forgetMessage, keepMessage } from "./kept-messages.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { describeSentMessage, type SentMessage } from "./sent-message.ts";
import { settleMessage, type EncodeImages, type MessageClient } from "./settle-message.ts";
import { whenTakenBack } from "./when-taken-back.ts";

export interface AgentMessageDispatch extends Omit<SentMessage, "clientMessageId" | "sentAt" | "sentAfter"> {
  client: MessageClient;
  encodeImages: EncodeImages;
}

/**
 * Sends a message, which is on screen at once. Resolves when the agent has it, however often the line is lost until
 * then. When it fails, the message is taken back, and the caller has to keep the text.
 */
export async function dispatchComposerAgentMessage({
  client,
  encodeImages,
  ...content
}: AgentMessageDispatch): Promise<void> {
  const { serverId, agentId } = content;
  const held = sessionStore.getState().sessions.get(serverId)?.agentTimelineCursor.get(agentId);
  const message: SentMessage = {
    ...content,
    clientMessageId: generateMessageId(),
    sentAt: Date.now(),
    sentAfter: held && { epoch: held.epoch, endSeq: held.endSeq },
  };
  createMessageSubmissionWriter(serverId).begin(agentId, describeSentMessage(message));
  // At once: the page may be gone before its turn has come. So may the emptied draft be, or the text would come back.
  const kept = keepMessage(message);
  void flushDraftPersistStorage();
  const outcome = createDeferred();
  inOneTab(message.clientMessageId, async () => {
    await kept;
    try {
      await settleMessage(message, encodeImages, client);
      outcome.resolve();
    } catch (error) {
      outcome.reject(error);
      // Another tab would send what it still finds on the device.
      await whenTakenBack();
      await forgetMessage(message);
    }
  }).catch(outcome.reject);
  return outcome.promise;
}
