import { inOneTab } from "@/device/in-one-tab";
import { encodeImages, retainAttachmentForGarbageCollection } from "../attachments/attachment-store.ts";
import { isEchoOf } from "../message-submissions.ts";
import { forgetMessage, isMessageKept, readKeptMessages } from "./kept-messages.ts";
import { createMessageSubmissionWriter } from "./message-submission-writer.ts";
import { describeSentMessage, splitSentAttachments, type SentMessage } from "./sent-message.ts";
import { ignoresKnownMessages, settleMessage } from "./settle-message.ts";
import { whenHostIsOnline, whenHostIsThere } from "./wait-for-host.ts";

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
      await resume(message).catch((error: unknown) => returnToDraft(message, error));
      for (const release of releases) release();
    }),
  );
}

async function resume(message: SentMessage): Promise<void> {
  const { serverId, agentId, clientMessageId } = message;
  const { agentTimelineRecords } = await whenHostIsThere(serverId);
  const held = agentTimelineRecords.get(agentId)?.entries;
  if (held?.some(({ item }) => isEchoOf(item, clientMessageId))) return forgetMessage(message);

  const submission = createMessageSubmissionWriter(serverId);
  submission.begin(agentId, describeSentMessage(message));
  const client = await whenHostIsOnline(serverId);
  const settle = () => settleMessage(message, encodeImages);
  if (!client || ignoresKnownMessages(client)) return settle();
  await inOneTab(clientMessageId, async () => {
    if (await isMessageKept(message)) return settle();
    // Another tab was at it, and knows what became of it. This one learns that from the timeline.
    submission.accept(agentId, clientMessageId);
  });
}
