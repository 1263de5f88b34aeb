import { inOneTab } from "@/device/in-one-tab";
import { encodeImages, retainAttachmentForGarbageCollection } from "../attachments/attachment-store.ts";
import { isEchoOf } from "../message-submissions.ts";
import { takeReviewComments } from "../reviews/review-draft-store.ts";
import { forgetMessage, isMessageKept, readKeptMessages } from "./kept-messages.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { describeSentMessage, splitSentAttachments, type SentMessage } from "./sent-message.ts";
import { settleMessage } from "./settle-message.ts";
import { whenHostIsThere } from "./wait-for-host.ts";
import { whenTakenBack } from "./when-taken-back.ts";

/**
 * Takes what was typed back to where the person can send it again: the agent does not have the message. Its images are kept
 * until that is done.
 */
export type ReturnToDraft = (message: SentMessage, error: unknown) => unknown;

/** Takes up what was on its way when the app ended. To be called once, before anything is sent. */
export async function resumeSentMessages(returnToDraft: ReturnToDraft): Promise<void> {
  const messages = await readKeptMessages();
  await Promise.all(
    messages.map(async (message) => {
      const { images } = splitSentAttachments(message);
      const releases = images.map(({ id }) => retainAttachmentForGarbageCollection(id));
      await resume(message, returnToDraft);
      for (const release of releases) release();
    }),
  );
}

async function resume(message: SentMessage, returnToDraft: ReturnToDraft): Promise<void> {
  const { serverId, agentId, clientMessageId } = message;
  const { agentTimelineRecords } = await whenHostIsThere(serverId);
  const held = agentTimelineRecords.get(agentId)?.entries;
  if (held?.some(({ item }) => isEchoOf(item, clientMessageId))) return forgetMessage(message);

  const submission = createMessageSubmissionWriter(serverId);
  submission.begin(agentId, describeSentMessage(message));
  await inOneTab(clientMessageId, async () => {
    if (!(await isMessageKept(message))) {
      // Another tab was at it. Either the timeline shows the message soon, or it is back in the draft.
      submission.reject(agentId, clientMessageId);
      return;
    }
    // The app may have ended before they were taken from their lines.
    takeReviewComments(message.attachments);
    try {
      await settleMessage(message, encodeImages);
    } catch (error) {
      await returnToDraft(message, error);
      await whenTakenBack();
      await forgetMessage(message);
    }
  });
}
