import { inOneTab } from "@/device/in-one-tab";
import { lastingStore } from "@/device/lasting-store";
import { encodeImages, retainAttachmentForGarbageCollection } from "../attachments/attachment-store.ts";
import { readTextMoves } from "../drafts/text-moves.ts";
import { isEchoOf } from "../message-submissions.ts";
import { takeReviewComments } from "../reviews/review-draft-store.ts";
import { forgetMessage, isMessageKept, readKeptMessages } from "./kept-messages.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { describeSentMessage, splitSentAttachments, type SentMessage } from "./sent-message.ts";
import { settleMessage, type TakeBack } from "./settle-message.ts";
import { whenHostIsThere } from "./wait-for-host.ts";

/** Takes up what was on its way when the app ended. To be called once, before anything is sent. */
export async function resumeSentMessages(takeBack: TakeBack): Promise<void> {
  const messages = await readKeptMessages();
  await Promise.all(
    messages.map(async (message) => {
      const { images } = splitSentAttachments(message);
      const releases = images.map(({ id }) => retainAttachmentForGarbageCollection(id));
      await resume(message, takeBack);
      for (const release of releases) release();
    }),
  );
}

/** The app may have ended after the text had come back, and before the message was forgotten. */
async function isBack({ clientMessageId }: SentMessage): Promise<boolean> {
  return (await readTextMoves(lastingStore)).returned.has(clientMessageId);
}

async function resume(message: SentMessage, takeBack: TakeBack): Promise<void> {
  const { serverId, agentId, clientMessageId } = message;
  if (await isBack(message)) return forgetMessage(message);
  const { agentTimelineRecords } = await whenHostIsThere(serverId);
  const held = agentTimelineRecords.get(agentId)?.entries;
  if (held?.some(({ item }) => isEchoOf(item, clientMessageId))) return forgetMessage(message);

  const submission = createMessageSubmissionWriter(serverId);
  submission.begin(agentId, describeSentMessage(message));
  await inOneTab(clientMessageId, async () => {
    if (!(await isMessageKept(message)) || (await isBack(message))) {
      // Another tab has dealt with the message: the timeline shows it soon, or it is back in the draft.
      submission.reject(agentId, clientMessageId);
      return forgetMessage(message);
    }
    // The app may have ended before they were taken from their lines.
    await takeReviewComments(message.attachments);
    // `takeBack` reports the failure.
    await settleMessage(message, { encodeImages, takeBack }).catch(() => {});
  });
}
