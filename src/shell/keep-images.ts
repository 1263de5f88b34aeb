/*
 * Registers three functions that list the ids of images in use: from the sessions in memory, from
 * creations and workspace attachments in memory, and from what is read back asynchronously. Each
 * reads its stores when it is called, so the answer is current and not that of registration. The
 * closing call comes after all three, since it declares the list of sources complete.
 */
import { allImageUsesAreRegistered, registerImageUses } from "@/session/attachments/image-uses";
import { createFlowStore } from "@/session/create-flow/create-flow-store";
import { keptDraftCreations } from "@/session/create-flow/draft-creation";
import { readKeptQueues } from "@/session/kept-queues";
import { readKeptMessages } from "@/session/sending/kept-messages";
import { splitComposerAttachmentsForSubmit } from "@/session/sending/sent-attachments";
import type { SessionState } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";

const listAttachedImages = (messages: Iterable<Parameters<typeof splitComposerAttachmentsForSubmit>[0]>) =>
  [...messages].flatMap((attachments) => splitComposerAttachmentsForSubmit(attachments).images);

function listSessionImages({ queuedMessages, messageSubmissions, agentStreamTail, agentStreamHead }: SessionState) {
  const queued = [...queuedMessages.values()].flat().map(({ attachments }) => attachments);
  const submitted = [...messageSubmissions.values()].flat().map(({ message }) => message);
  const streamed = [...agentStreamTail.values(), ...agentStreamHead.values()].flat();
  // An item of another kind and a user message without images both end in an empty list, which
  // flatMap drops.
  const shown = [...submitted, ...streamed].flatMap((item) => (item.kind === "user_message" && item.images) || []);
  return [...listAttachedImages(queued), ...shown];
}

/** Keeps every image that belongs to a message: one that waits, is on its way, is shown, or is to come. */
export function keepImagesOfMessages(): void {
  registerImageUses(() =>
    [...sessionStore.getState().sessions.values()].flatMap(listSessionImages).map(({ id }) => id),
  );
  registerImageUses(() => {
    const creations = [...createFlowStore.getState().pendingByDraftId.values()];
    const published = [...workspaceAttachmentsStore.getState().attachmentsByScope.values()];
    // An image that is used twice is listed twice; ids are not made unique here.
    return [...creations.flatMap(({ images = [] }) => images), ...listAttachedImages(published)].map(({ id }) => id);
  });
  registerImageUses(async () => {
    const creations = await keptDraftCreations.readAll();
    // If one of these reads fails, the whole promise rejects, so a partial list is not given out
    // as the full one.
    const messages = [...(await readKeptMessages()), ...(await readKeptQueues()), ...creations];
    return listAttachedImages(messages.map(({ attachments }) => attachments)).map(({ id }) => id);
  });
  allImageUsesAreRegistered();
}
